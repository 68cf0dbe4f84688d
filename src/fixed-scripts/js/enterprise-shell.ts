/*
 * Hands startEnterpriseShell to whenParsed instead of calling it at once.
 */
import { startEnterpriseShell } from '../../layouts/frame/enterprise-shell.ts';
import { whenParsed } from '../../runtime/page.ts';

whenParsed(startEnterpriseShell);
