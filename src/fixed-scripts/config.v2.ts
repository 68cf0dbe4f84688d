/*
 * Puts the configuration version on window, then configures the older screen with knowsNativeShell
 * on.
 */
import { configureOlderScreen } from '../runtime/older-configuration.ts';

window.__BRONTAVEL_CONFIG_VERSION__ = '2026-02-01';
configureOlderScreen({ knowsNativeShell: true });
