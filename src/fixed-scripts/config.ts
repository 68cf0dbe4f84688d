/*
 * Configures the older screen with knowsNativeShell off, as soon as it loads.
 */
import { configureOlderScreen } from '../runtime/older-configuration.ts';

configureOlderScreen({ knowsNativeShell: false });
