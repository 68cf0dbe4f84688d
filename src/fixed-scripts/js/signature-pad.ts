/*
 * Calls startSigning at once and makes the properties of its result globals.
 */
import { startSigning } from '../../signatures/older/signing.ts';

Object.assign(window, startSigning());
