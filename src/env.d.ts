/**
 * Types settings prefixed PUBLIC_ as text that may be undefined.
 */
interface ImportMetaEnv {
  readonly [setting: `PUBLIC_${string}`]: string | undefined;
}
