/*
 * Draws a site's audit events as a card, either the short recent list or the longer activity log.
 * mount picks the settings by the container's data-panel, and recordList fetches the events and
 * passes each new state to draw. The caller gets the load function, which the card's refresh
 * button also uses.
 */
import { html, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { asText } from '../../runtime/text.ts';
import { localDay, todayLocalISODate } from '../../ui/dates.ts';
import { type ListState, recordList } from '../../ui/record-list.ts';
import { whenDayChanges } from '../../ui/today.ts';
import { viewAll } from './destinations.ts';
import { emptyList, listCard } from '../../ui/list-card.ts';
import { type Panel } from './panels.ts';
import { askBackend } from './requests.ts';
import { getSiteBasics, site } from './open-site.ts';

/** What has happened on the site: all of it in the activity log, the latest on the overview. */

interface AuditTimelineEvent {
  created_at?: string;
  summary?: string;
  event_name?: string;
}

interface Timeline {
  id: string;
  title: string;
  metaId: string;
  listId: string;
  limit: number;
  emptyText: string;
  buttons?: unknown;
}

/**
 * The keys are the values that data-panel may have. limit is how many events are asked for.
 */
const timelines: Record<string, Timeline> = {
  recent: {
    id: 'moduleOverviewActivity',
    title: 'Recent activity',
    metaId: 'overviewActivityMeta',
    listId: 'overviewActivityList',
    limit: 8,
    emptyText: 'No recent activity yet.',
    buttons: viewAll('viewAllActivity'),
  },
  activity: {
    id: 'moduleSiteTimeline',
    title: 'Activity log',
    metaId: 'timelineMeta',
    listId: 'timelineList',
    limit: 100,
    emptyText: 'No activity yet.',
  },
};

/**
 * Limits the rows drawn, not the count: with 100 events loaded the card says "100 event(s)" and
 * lists the first 50.
 */
const mostShown = 50;

async function fetchAuditTimeline(limit = 100): Promise<AuditTimelineEvent[]> {
  const { siteId } = getSiteBasics();
  // Thrown before any request, so a missing company or site shows up as a failed load and not as
  // an empty log.
  if (!site.companyId || !siteId) throw new Error('Missing site context');
  const query = { company_id: site.companyId, site_id: siteId, limit };
  return (await askBackend<{ events?: AuditTimelineEvent[] }>('/api/audit/timeline', { query })).events ?? [];
}

export function fmtTimelineWhen(text: unknown): string {
  const given = asText(text);
  const time = new Date(given);
  // Text that is no date is shown as it came, such as "last week"; a missing time becomes a dash.
  if (Number.isNaN(time.getTime())) return given || '—';
  // The day is the local one on both sides of the comparison. At noon on 1 March, 09:05 that day
  // reads "Today 09:05", and 17:40 the day before reads "2025-02-28 17:40".
  const day = localDay(time);
  const clock = time.toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit' });
  return `${day === todayLocalISODate() ? 'Today' : day} ${clock}`;
}

const eventItem = (event: AuditTimelineEvent) =>
  html`<div class="item">
    <span class="dot"></span>
    <div class="body">
      <div class="what">${asText(event.summary) || asText(event.event_name) || 'Activity'}</div>
      <div class="when">${fmtTimelineWhen(event.created_at)}</div>
    </div>
  </div>`;

/** Events have no number. Without a mark of its own, each would change its text when a newer one comes above it. */
function marked(events: AuditTimelineEvent[]) {
  const times = new Map<string, number>();
  return events.map((event) => {
    const text = JSON.stringify(event);
    // Counts equal events, so two identical ones get marks beginning with "1 " and "2 ". repeat
    // needs its keys to be unique.
    times.set(text, (times.get(text) ?? 0) + 1);
    return { event, mark: `${times.get(text)} ${text}` };
  });
}

export function mount(container: HTMLElement): Panel {
  // The container must carry a data-panel that is a key of timelines; the ! does not check it.
  const timeline = timelines[container.dataset.panel ?? '']!;
  let state: ListState<AuditTimelineEvent[]> | undefined;
  const draw = () =>
    render(
      listCard({
        ...timeline,
        state,
        count: (events) => `${events.length} event(s)`,
        rows: (events) =>
          events.length === 0
            ? emptyList(timeline.emptyText)
            : html`<div class="bv-cardBody bv-timeline">
                ${repeat(
                  marked(events.slice(0, mostShown)),
                  ({ mark }) => mark,
                  ({ event }) => eventItem(event),
                )}
              </div>`,
        refresh: () => load(true),
      }),
      container,
    );
  const load = recordList(
    () => fetchAuditTimeline(timeline.limit),
    (next) => {
      // Set before drawing, because draw reads state from here and takes no argument.
      state = next;
      draw();
    },
  );
  // Puts the card in place while there is no state yet.
  draw();
  // Yesterday's events say "Today", also while no newer ones can be loaded.
  whenDayChanges(draw);
  return { load };
}
