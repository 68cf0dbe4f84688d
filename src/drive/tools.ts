/** What the drive loads when a tool is first used, as one file. */

export { showLinks } from './links.ts';
export { runTool } from './run-tool.ts';
export * from './site-tools.ts';
