/*
 * Runs one site tool from press to outcome: it checks company and site, sends the request, lets
 * the tool word the reply, then refreshes the listing and downloads what was made.
 */
import { ApiError, reasonOf } from '../runtime/request.ts';
import { currentFolder } from './browser.ts';
import { say } from './message.ts';
import { downloadByPath, isDenied, runSiteTool } from './requests.ts';
import { currentSiteScope, isConnected, placeOf } from './scope.ts';
import type { SiteTool } from './site-tools.ts';

export async function runTool(tool: SiteTool, browse: () => unknown) {
  if (!isConnected()) return;
  const scope = currentSiteScope();
  if (!scope.siteId || !scope.siteName) return say(`Select a Site first (${tool.reason})`, 'bad');
  say(tool.progress);
  try {
    // The tool's own fields are spread last, so they win over the place's fields of the same name.
    const result = tool.result(
      await runSiteTool(tool.request, { ...placeOf(scope), ...tool.sends?.(currentFolder()) }),
    );
    if (!result) return say(tool.failed, 'bad');
    say(result.text, result.tone);
    // Not awaited: the downloads need not wait for the new listing.
    if (tool.changesFiles) browse();
    if (result.report) await downloadByPath(result.report).catch(() => {});
    // What the tool has done stays in sight, whatever becomes of the download.
    if (result.made) {
      await downloadByPath(result.made).catch((error) =>
        say(`${result.text}. X Download failed: ${reasonOf(error)}`, 'bad'),
      );
    }
  } catch (error) {
    say(failureOf(tool, error), 'bad');
  }
}

/**
 * An ApiError gets the tool's fixed words, other errors also their reason. Denial is tested first
 * because it is an ApiError as well.
 */
function failureOf({ failed, unanswered = failed, denied = 'Access denied' }: SiteTool, error: unknown) {
  if (isDenied(error)) return denied;
  return error instanceof ApiError ? failed : `${unanswered}: ${reasonOf(error)}`;
}
