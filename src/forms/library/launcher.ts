import { normalizeSafeNextPath } from '../../runtime/next.ts';
import { readStored, writeStored } from '../../runtime/stored.ts';
import { byId, write } from '../../ui/by-id.ts';
import { localTime, utcDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { positionFix } from '../../ui/position.ts';
import { coordinates, isInLauncher } from './here.ts';

interface FormLaunchContext {
  form_id: string;
  site: string;
  date: string;
  time: string;
  gps: { lat: number; lng: number; acc: number } | null;
  draftKey: string;
}

const loadGPS = () =>
  positionFix(6000).then(
    ({ lat, lng, accuracy_m }) => ({ lat, lng, acc: accuracy_m }),
    () => null,
  );

function updateTop({ site, date, time, gps }: FormLaunchContext) {
  write('sitePill', `Site: ${site || '-'}`);
  write('timePill', `Time: ${date} ${time}`);
  write('gpsPill', `GPS: ${gps ? coordinates(gps, 5) : '-'}`);
}

async function launch() {
  const query = new URLSearchParams(location.search);
  const form_id = query.get('form_id') || 'FORM';
  write('formTitle', `${form_id} | Brontavel Form`);
  const site = readStored('bv_last_site');
  const now = new Date();
  const context: FormLaunchContext = {
    form_id,
    site,
    date: utcDay(now),
    time: localTime(now),
    gps: await loadGPS(),
    draftKey: `draft:${form_id}:${site || 'nosite'}`,
  };
  writeStored('bv_form_context', JSON.stringify(context));
  updateTop(context);

  const target = normalizeSafeNextPath(query.get('target'));
  byId('waiting').hidden = true;
  if (target) byId<HTMLIFrameElement>('formFrame').src = target;
  else await tell('Missing target form.');
}

byId('ai').addEventListener('click', () =>
  tell(
    'AI Assist (demo):\n\n- Reads drawings/docs (later)\n- Suggests hazards & controls\n- Auto builds summary + actions\n- Pre-fills sections based on site + plant type\n\n(Backend AI hooks next.)',
  ),
);

// A form's own "Back" leads to the page that opened it, which is this one: inside its own frame it means the library.
if (isInLauncher()) parent.location.assign('/subcontractor/forms-library');
else void launch();
