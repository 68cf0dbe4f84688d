/*
 * Calls wireOlderSignIn as soon as the script loads, without waiting for parsing.
 */
import { wireOlderSignIn } from '../../signing-in/older-sign-in.ts';

wireOlderSignIn();
