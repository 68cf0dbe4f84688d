/*
 * Hands revealPasswords to whenParsed instead of calling it at once.
 */
import { whenParsed } from '../../runtime/page.ts';
import { revealPasswords } from '../../ui/password-eye.ts';

whenParsed(revealPasswords);
