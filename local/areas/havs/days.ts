import {
  A8_EAV,
  type BandStatus,
  bandOf,
  bands,
  type DailyExposureRow,
  highestA8,
  POINTS_EAV,
  POINTS_ELV,
  type SiteExposureRow,
  sumOf,
  worstBand,
} from '../../../src/havs/records.ts';
import { localDayOf } from '../../days.ts';
import type { Reach } from '../../store.ts';
import { nameApart, sitesOf } from '../sites/records.ts';
import { type Session, wearableSessions } from './records.ts';

/** From sessions to points, A(8) and bands. Nothing of it is stored, so a tool that is named later counts at once. */

const pointsOf = ({ vibration_ms2, duration_seconds }: Session) =>
  (2 * (vibration_ms2 ?? 0) ** 2 * (duration_seconds ?? 0)) / 3600;

const a8Of = (points: number) => A8_EAV * Math.sqrt(points / POINTS_EAV);

const withoutTool = (sessions: Session[]) =>
  sumOf(sessions.filter(({ vibration_ms2 }) => vibration_ms2 === null).map((session) => session.duration_seconds));

function bandOfDay(day: Session[]): BandStatus {
  const points = totalOf(day);
  if (points >= POINTS_EAV) return points >= POINTS_ELV ? 'red' : 'amber';
  return withoutTool(day) > 0 ? 'unknown' : 'green';
}

const groupsOf = <T>(records: T[], keyOf: (record: T) => unknown) => [...Map.groupBy(records, keyOf).values()];

/** Rounded, so that many short sessions which make exactly 100 points do not end as 99.99999. */
const totalOf = (sessions: Session[]) => Math.round(sumOf(sessions.map(pointsOf)) * 1e6) / 1e6;

/** One row for each operative, day and site. The band is that of the operative's whole day, wherever it was spent. */
export function dailyRows(reach: Reach, start: string, end = start): DailyExposureRow[] {
  const closed = wearableSessions(reach).all(({ status, start_ts }) => {
    const day = localDayOf(start_ts);
    return status === 'closed' && day >= start && day <= end;
  });
  return groupsOf(closed, (session) => `${localDayOf(session.start_ts)} ${session.operative_email}`).flatMap((day) =>
    groupsOf(day, (session) => session.site_pk).map((sessions) => {
      const { start_ts, operative_email, site_pk } = sessions[0]!;
      const site = sitesOf(reach).get(site_pk ?? 0);
      const points = totalOf(sessions);
      return {
        work_date: localDayOf(start_ts),
        operative_email,
        site_id: site?.site_id,
        site_name: site && nameApart(reach, site.site_id),
        total_seconds: sumOf(sessions.map((session) => session.duration_seconds)),
        seconds_without_tool: withoutTool(sessions),
        daily_points: points,
        daily_a8_estimate: sessions.some((session) => session.vibration_ms2 !== null) ? a8Of(points) : null,
        band_status: bandOfDay(day),
      };
    }),
  );
}

export const byRisk = (one: DailyExposureRow, other: DailyExposureRow) =>
  bands.indexOf(bandOf(other)) - bands.indexOf(bandOf(one)) ||
  (other.daily_a8_estimate ?? 0) - (one.daily_a8_estimate ?? 0);

export const siteRows = (rows: DailyExposureRow[]): SiteExposureRow[] =>
  groupsOf(rows, (row) => row.site_id)
    .map((crew) => ({
      site_id: crew[0]!.site_id,
      site_name: crew[0]!.site_name,
      operatives: crew.length,
      total_seconds: sumOf(crew.map((row) => row.total_seconds)),
      seconds_without_tool: sumOf(crew.map((row) => row.seconds_without_tool)),
      total_points: sumOf(crew.map((row) => row.daily_points)),
      max_a8: highestA8(crew) ?? null,
      band_status: worstBand(crew),
    }))
    .sort((one, other) => other.total_points - one.total_points);
