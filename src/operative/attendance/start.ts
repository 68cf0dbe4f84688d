import { render } from 'lit-html';
import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { askForm } from '../../ui/ask-form.ts';
import { byId, write } from '../../ui/by-id.ts';
import { formatDay, localTime, readDate } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { markMapUnavailable } from '../../ui/map/unavailable.ts';
import { setPanelToast } from '../../ui/message-line.ts';
import { type GeoFix, knowsPosition, watchPosition } from '../../ui/position.ts';
import { ownRecord } from '../own-record.ts';
import { attendance, type AttendanceRecord, checkProximity, withTimes } from './hours.ts';
import { attendanceTable, calendar, clockTime } from './records-view.ts';

interface Clock {
  site: string;
  /** Present while clocked in. */
  since: string;
  /** When the page last knew its owner inside a fence since then. */
  seenOnSite: string;
  /** A clock-out by hand. Whoever still stands on site then is not clocked in again by the next fix. */
  knockedOffAt: string;
}

const recordsKey = 'attendanceRecords';
const longestShift = 16 * 3_600_000;
/** Nobody begins the next shift sooner after knocking off, and hardly anybody stays on site for longer. */
const shortestRest = 8 * 3_600_000;
/** After a longer time without a fix, the page has not seen its owner walk off the site. */
const longestGap = 5 * 60_000;
const deviceIsFull = 'This device is full, and could not keep your hours. Free some space and try again.';
/** A phone closes pages as it pleases, and a shift outlasts them. It is read anew each time, for a second tab writes it too. */
const clock = ownRecord<Clock>('attendanceClock');
const clockedInAt = () => readDate(clock.read().since);
const button = byId<HTMLButtonElement>('clockBtn');

function notify(message: string) {
  try {
    if (Notification.permission === 'granted') return void new Notification('Brontavel', { body: message });
  } catch {
    // Some phones have no notifications, and others let only a service worker show them.
  }
  void tell(message);
}

function finish(isKept: boolean, message: string) {
  write('notKept', isKept ? '' : deviceIsFull);
  draw();
  if (isKept) notify(message);
}

const clockIn = (site: string) =>
  finish(clock.write({ site, since: new Date().toISOString() }), `Clocked in at ${site}`);

function keepShift(start: Date, end: Date, afterwards: Partial<Clock> = {}) {
  const record = attendance(clock.read().site ?? '', start, end);
  const add = (records: AttendanceRecord[]) => [record, ...records.filter(({ clockIn }) => clockIn !== record.clockIn)];
  return changeStoredList(recordsKey, add) && clock.write(afterwards);
}

const clockOut = (start: Date, afterwards?: Partial<Clock>) =>
  finish(keepShift(start, new Date(), afterwards), 'Clocked out. Attendance saved.');

/** A page that is closed or asleep does not see its owner leave. Only they know when that was, so no hours are made up. */
function closeForgottenShift() {
  const start = clockedInAt();
  if (!start || Date.now() - start.getTime() < longestShift || !keepShift(start, start)) return;
  write('forgotten', `You did not clock out on ${formatDay(start)}. Edit that day below to enter your hours.`);
  draw();
}

/** By the last fix. Some devices give another only when they are moved. */
let isOnSite = false;

const lastSeenOnSite = (start: Date) => readDate(clock.read().seenOnSite) ?? start;

/** Ticks and fixes come every second, and the device need not be written to as often. */
function noteOnSite(start: Date) {
  if (Date.now() - lastSeenOnSite(start).getTime() < 30_000) return;
  clock.write({ ...clock.read(), seenOnSite: new Date().toISOString() });
}

/** A page that stays awake knows that its owner has not moved. One that slept has to wait for the next fix. */
function stayOnSite() {
  const start = isOnSite && clockedInAt();
  if (start && Date.now() - lastSeenOnSite(start).getTime() <= longestGap) noteOnSite(start);
}

function leaveSite(start: Date) {
  const seen = lastSeenOnSite(start);
  if (Date.now() - seen.getTime() <= longestGap) return clockOut(start);
  const isKept = keepShift(start, seen);
  write('notKept', isKept ? '' : deviceIsFull);
  if (!isKept) return;
  const ended = `This page did not see you leave, so your shift of ${formatDay(start)} ends at ${localTime(seen)}`;
  write('forgotten', `${ended}, when it last knew you were on site. Edit that day below to enter your hours.`);
  draw();
}

function pressClock() {
  const wasIn = clockedInAt();
  closeForgottenShift();
  const start = clockedInAt();
  if (start) clockOut(start, { knockedOffAt: new Date().toISOString() });
  else if (!wasIn) clockIn('Manual Entry');
}

let geoMap: Promise<((position: GeoFix) => void) | void> | undefined;

async function renderGeoMap(position: GeoFix) {
  geoMap ??= import('./geo-map.ts')
    .then(({ openGeoMap }) => openGeoMap(byId('geoMap'), position))
    .catch(() => markMapUnavailable(byId('geoMap')));
  (await geoMap)?.(position);
}

function follow(position: GeoFix) {
  void renderGeoMap(position);
  closeForgottenShift();
  const site = checkProximity(position);
  isOnSite = Boolean(site);
  const start = clockedInAt();
  const knockedOff = readDate(clock.read().knockedOffAt);
  const hasKnockedOff = knockedOff && Date.now() - knockedOff.getTime() < shortestRest;
  if (site) {
    if (start) noteOnSite(start);
    else if (!hasKnockedOff) clockIn(site.name);
    return setPanelToast('geoStatus', `Within ${site.name} site boundary. You can clock in/out.`);
  }
  if (start) leaveSite(start);
  else if (hasKnockedOff) clock.write({});
  setPanelToast('geoStatus', 'Not within any site boundary. Move closer to a site to clock in.', false);
}

const editAttendance = (record: AttendanceRecord) =>
  askForm({
    title: 'Edit attendance',
    about: `${record.date}, ${record.site}`,
    fields: [
      {
        name: 'from',
        label: 'Edit clock-in time (HH:MM)',
        type: 'time',
        value: clockTime(record.clockIn),
        required: 'Enter a time.',
      },
      {
        name: 'until',
        label: 'Edit clock-out time (HH:MM)',
        hint: 'A time before the clock-in is on the next day.',
        type: 'time',
        value: clockTime(record.clockOut),
        required: 'Enter a time.',
      },
    ],
    verb: 'Save',
    async send({ from, until }) {
      const isEdited = ({ clockIn, clockOut }: AttendanceRecord) =>
        clockIn === record.clockIn && clockOut === record.clockOut;
      const replace = (records: AttendanceRecord[]) =>
        records.map((other) => (isEdited(other) ? withTimes(record, from, until) : other));
      if (!changeStoredList(recordsKey, replace)) throw new Error(deviceIsFull);
      draw();
    },
  });

function draw() {
  const isIn = Boolean(clockedInAt());
  write('statusBadge', isIn ? 'Clocked In' : 'Clocked Out');
  byId('statusBadge').className = `bv-badge ${isIn ? 'good' : 'bad'}`;
  write('clockText', isIn ? 'Clock Out' : 'Clock In');
  button.classList.toggle('destructive', isIn);
  const records = readStoredRecords(recordsKey) as AttendanceRecord[];
  render(attendanceTable(records, editAttendance), byId('attendanceTable'));
  render(calendar(records, new Date()), byId('calendar'));
}

function geoInit() {
  if (!knowsPosition()) return setPanelToast('geoStatus', 'Geolocation not supported', false);
  watchPosition(follow, loseTrack, { maximumAge: 10_000, timeout: 20_000 });
}

function loseTrack({ message }: GeolocationPositionError) {
  isOnSite = false;
  setPanelToast('geoStatus', `Unable to get location: ${message}`, false);
}

function tick() {
  write('currentTime', localTime(new Date()));
  stayOnSite();
}

tick();
setInterval(tick, 1000);
if (window.Notification && Notification.permission !== 'granted') void Notification.requestPermission();
closeForgottenShift();
geoInit();
draw();
addEventListener('storage', draw);
button.addEventListener('click', pressClock);
button.disabled = false;
