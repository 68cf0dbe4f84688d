import { ApiError } from '../../runtime/request.ts';
import { readStoredRecord, writeStored } from '../../runtime/stored.ts';
import { input } from '../../ui/by-id.ts';
import type { ToolGuess, ToolProfile, ToolSource, ToolSuggestion, WearableEvent } from '../records.ts';
import { assignTool, type SessionReply } from '../requests.ts';
import { say, show } from '../words.ts';
import { Catalogue } from './catalogue.ts';
import { access, companyId, ingestKey, isAutoToolDetectEnabled, namedOperative, siteReference } from './fields.ts';
import { log } from './log-panel.ts';
import type { MetricSnapshot } from './metrics.ts';
import { askForTool } from './tool-prompt.ts';
import * as rules from './tool-rules.ts';

export interface CurrentTool {
  id: number;
  name: string;
  source: ToolSource;
  /** In m/s², if it is known. */
  magnitude: number | null;
}

export interface AttributionListener {
  picked(magnitude: number | null): void;
  /** The last tool was not confirmed in time, or the tool is none of the company's. */
  dropped(): void;
  canAsk(): boolean;
}

const lastToolStore = 'bv_lastTool';
const timeToConfirmMs = 12_000;
/** A guess that may be the arm's movement does not replace the tool that was recognised before. */
const sureOfChange = 0.6;

function setDetectedToolUi(label: string | undefined, approved: boolean | null) {
  if (label !== undefined) show('detectedTool', label || '—');
  if (approved === null) show('approvedTool', '—');
  else show('approvedTool', approved ? 'YES' : 'NO', approved ? 'good' : 'bad');
}

/** Which tool the vibration is put down to. It stays the same from session to session until something changes it. */
export class Attribution {
  readonly #catalogue = new Catalogue();
  /** With the wearer and the company that it was chosen for. */
  #tool: (Omit<CurrentTool, 'magnitude'> & { wearer: string; company: string }) | undefined;
  #toolConfirmTimer: ReturnType<typeof setTimeout> | undefined;
  #isAsking = false;
  #hasWorked = false;
  #unnamedSessions = 0;
  readonly #listener: AttributionListener;

  constructor(listener: AttributionListener) {
    this.#listener = listener;
    this.#catalogue.addEventListener('change', () => this.#checkTool());
  }

  get isToolChosen() {
    return this.#tool !== undefined;
  }

  /** What a session is booked to. A tool whose number in this company is not known is nothing yet. */
  get current(): CurrentTool | undefined {
    if (!this.#tool) return undefined;
    const { name, source, company } = this.#tool;
    const isNumberedHere = this.#catalogue.hasTools || company === companyId();
    const profile = isNumberedHere && this.#catalogue.numbered(this.#tool);
    if (!profile) return undefined;
    return { id: Number(profile.id), name, source, magnitude: rules.magnitudeOf(profile) };
  }

  get knowsCatalogue() {
    return this.#catalogue.isKnown;
  }

  async refreshCatalogue() {
    await this.#catalogue.refreshToolCatalogAndAllowed();
    if (companyId() && !siteReference()) setDetectedToolUi(undefined, null);
  }

  applyAutoToolModeUi() {
    const isAuto = isAutoToolDetectEnabled();
    input('toolName').value = this.#tool?.name ?? (isAuto ? '(AUTO)' : '');
    show('changeTool', isAuto ? 'Wrong tool?' : 'Change tool');
    this.#showWhetherItCounts();
  }

  /** The status says "Exposure logging active" either way, but only a tool's magnitude turns time into points. */
  #showWhetherItCounts() {
    const counts = !this.#hasWorked || (this.current?.magnitude ?? null) !== null;
    const reminder = 'Earlier sessions without a tool add no points yet: name them under Pending tools.';
    show('toolNotice', !counts ? this.#whyNothingCounts() : this.#unnamedSessions > 0 ? reminder : '', 'warn');
  }

  #whyNothingCounts() {
    const loss = 'your work adds no points, and the watch cannot warn you';
    if (this.#tool && !this.current) {
      return `Your company’s tools are not loaded: ${loss}. Name these sessions under Pending tools when there is a signal.`;
    }
    const reason = this.#tool ? 'This tool’s vibration magnitude is not known' : 'No tool is set';
    return `${reason}: ${loss}. Choose a tool now, and name earlier sessions under Pending tools.`;
  }

  sessionEndedUnnamed() {
    this.#unnamedSessions++;
    this.#showWhetherItCounts();
  }

  /** Of today's work. Tools may have been named on another page, and sessions have ended before this one was opened. */
  backendLacksTool(isUnnamed: boolean) {
    this.#unnamedSessions = isUnnamed ? Math.max(1, this.#unnamedSessions) : 0;
    this.#showWhetherItCounts();
  }

  sessionNamed() {
    this.#unnamedSessions--;
    this.#showWhetherItCounts();
  }

  /** It may have been picked before the company's tools were there. */
  #checkTool() {
    if (this.#tool && this.#catalogue.hasTools && !this.current) {
      log(`${this.#tool.name} is not one of the company’s tools`);
      this.#askAnew();
    }
    this.#showWhetherItCounts();
  }

  /** Whoever is still at work with it is asked when the next session starts. */
  wearerNamed(isAtWork: boolean) {
    if (this.#isOfFormerWearer() && !isAtWork) this.#askAnew();
  }

  /** A tool that was chosen before anybody was named is that of whoever is named first. */
  #isOfFormerWearer() {
    const present = namedOperative();
    if (!this.#tool || !present) return false;
    this.#tool.wearer ||= present;
    return this.#tool.wearer !== present;
  }

  #askAnew() {
    this.#drop();
    if (!isAutoToolDetectEnabled() && this.#listener.canAsk()) void this.openToolPrompt();
  }

  modeChanged() {
    if (isAutoToolDetectEnabled()) {
      this.#tool = undefined;
      setDetectedToolUi('', null);
    }
    this.applyAutoToolModeUi();
  }

  /** To be confirmed when the work begins. */
  takeLastTool() {
    if (this.#tool || isAutoToolDetectEnabled()) return;
    const last = rules.recentTool(readStoredRecord(lastToolStore), Date.now());
    if (!last || !this.#catalogue.numbered(last)) return;
    this.#set(last, 'last_used_unconfirmed');
    log(`Auto-picked last-used tool: ${last.name || last.id}`);
  }

  async openToolPrompt() {
    if (this.#isAsking) return;
    this.#isAsking = true;
    const isToolSet = this.#tool !== undefined && this.#tool.source !== 'last_used_unconfirmed';
    const profile = await askForTool(this.#catalogue, isToolSet);
    this.#isAsking = false;
    if (!profile) return;
    clearTimeout(this.#toolConfirmTimer);
    const tool = this.#set(profile, 'manual');
    this.#saveLastTool(tool);
    say(`Tool set: ${tool.name}`);
    log(`Tool selected: ${tool.name} (id=${tool.id})`);
    this.#listener.picked(this.current?.magnitude ?? rules.magnitudeOf(profile));
  }

  /** Guesses the tool, also when it feels like another than before, or asks to confirm it, as the mode has it. */
  sessionStarted(figures: MetricSnapshot): ToolGuess | null {
    this.#doubtToolOfFormerWearer();
    const guess = this.#guess(figures);
    this.#askToConfirmLastTool();
    this.#hasWorked = true;
    this.#showWhetherItCounts();
    return guess;
  }

  #doubtToolOfFormerWearer() {
    if (!this.#isOfFormerWearer()) return;
    if (isAutoToolDetectEnabled()) this.#tool = undefined;
    else this.#set(this.#tool!, 'last_used_unconfirmed');
  }

  #askToConfirmLastTool() {
    if (isAutoToolDetectEnabled() || this.#tool?.source !== 'last_used_unconfirmed') return;
    void this.openToolPrompt();
    say('Vibration detected — confirm tool');
    clearTimeout(this.#toolConfirmTimer);
    this.#toolConfirmTimer = setTimeout(() => this.#dropUnconfirmed(), timeToConfirmMs);
  }

  #dropUnconfirmed() {
    if (this.#tool?.source !== 'last_used_unconfirmed') return;
    log('Tool not confirmed — logging as UNASSIGNED');
    this.#drop();
  }

  #drop() {
    this.#tool = undefined;
    this.applyAutoToolModeUi();
    this.#listener.dropped();
  }

  #guess(figures: MetricSnapshot): ToolGuess | null {
    if (!isAutoToolDetectEnabled() || (this.#tool && this.#tool.source !== 'auto_detect')) return null;
    const guess = rules.classifyToolLocally(figures);
    const { category, confidence, reason } = guess;
    const profile = rules.pickAllowedToolForCategory(this.#catalogue.allowed, category);
    if (this.#tool && !(profile && this.#isAnotherTool(guess))) return null;
    if (!profile) {
      const approved = this.#catalogue.knowsAllowedCategories ? false : null;
      setDetectedToolUi(`${category} (unmatched)`, approved);
      return { ...guess, approved, tool_id: null, tool_name: null };
    }
    const { id, name } = this.#set(profile, 'auto_detect');
    setDetectedToolUi(`${category} → ${name}`, true);
    log(`Auto tool detect: ${category} → ${name} (conf=${confidence.toFixed(2)}, ${reason})`);
    return { ...guess, approved: true, tool_id: id, tool_name: name };
  }

  #isAnotherTool({ category, confidence }: Pick<ToolGuess, 'category' | 'confidence'>) {
    return confidence >= sureOfChange && !rules.isOfCategory(this.#catalogue.numbered(this.#tool!), category);
  }

  /** Only on a shared phone, where nobody can be asked later. The backend's reply, if a tool was assigned. */
  async maybeAutoAssignToolFromSuggestions(session: number, suggestions: ToolSuggestion[], event: WearableEvent) {
    if (!ingestKey() || this.#tool) return undefined;
    await this.refreshCatalogue();
    const pick = rules.pickToolFromSuggestions(this.#catalogue.allowed, suggestions, event.duration_seconds);
    // Somebody may have chosen while the catalogue was on its way.
    if (!pick || this.#tool || !companyId()) return undefined;
    // The next wearer may have the phone by now, and works with a tool of their own.
    const tool = this.#set(pick.tool, 'auto_suggest', event.operative_email ?? '');
    this.#saveLastTool(tool);
    say(`Auto tool: ${tool.name} (${Math.round(pick.confidence * 100)}%)`);
    log(`Auto-assigning tool '${tool.name}' to session ${session} (conf=${pick.confidence.toFixed(2)})`);
    return tellBackend(session, this.current!, pick.confidence).catch((error) => {
      if (!(error instanceof ApiError)) return undefined;
      const text = String(error.data.raw ?? JSON.stringify(error.data));
      return void log(`Auto-assign failed: ${error.status} ${text.slice(0, 200)}`);
    });
  }

  #set(profile: ToolProfile, source: ToolSource, wearer = namedOperative()) {
    const chosenFor = { wearer, company: companyId() };
    const tool = (this.#tool = { id: Number(profile.id), name: rules.nameOf(profile), source, ...chosenFor });
    this.applyAutoToolModeUi();
    return tool;
  }

  #saveLastTool({ id, name }: ToolProfile) {
    writeStored(lastToolStore, JSON.stringify({ id, name, ts: Date.now() }));
  }
}

export function tellBackend(session: number, tool: CurrentTool, tool_confidence: number): Promise<SessionReply> {
  const { id: tool_id, source: tool_source, magnitude: vibration_ms2 } = tool;
  const assignment = { company_id: companyId(), tool_id, tool_source, tool_confidence, vibration_ms2 };
  return assignTool(session, assignment, access());
}
