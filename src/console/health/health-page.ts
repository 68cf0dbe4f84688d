/*
 * Runs the health probes group by group and writes each result into its row on the page. A pass
 * starts one second after loading or from the run button, and a newer pass makes an older one stop
 * at its next group.
 */
import { newestWins } from '../../runtime/request.ts';
import { signedOutEvent } from '../../runtime/wrapper.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, write } from '../../ui/by-id.ts';
import { groups, type Mark, marksOf } from './probes.ts';

const looks = { passed: ['✅', 'good'], failed: ['❌', 'bad'], pending: ['⏳', ''] } as const;
const startPass = newestWins();

// A token that is refused is a finding here, and no reason to leave.
addEventListener(signedOutEvent, (event) => event.preventDefault());
addEventListener('load', () => setTimeout(runAllTests, 1000));
wireActions(document.body, { run: { run: runAllTests }, reload: { run: () => location.reload() } });

async function runAllTests() {
  const isNewest = startPass();
  const all: Mark[] = [];
  write('progress', 'Running…');
  // Groups run one after another, and each position picks the element: results of the first go to
  // the children of group0, in row order.
  for (const [number, group] of groups.entries()) {
    const marks = await marksOf(group);
    if (!isNewest()) return;
    marks.forEach((mark, position) => show(byId(`group${number}`).children[position]!, mark));
    all.push(...marks);
  }
  // Pending rows, such as those that need a sign-in, are not counted as failures.
  write(
    'progress',
    `Last run ${new Date().toLocaleTimeString()}: ${all.filter(([state]) => state === 'failed').length} failed`,
  );
}

function show(row: Element, [state, text = '']: Mark) {
  const [sign, tone] = looks[state];
  row.className = tone;
  row.querySelector('.mark')!.textContent = `${sign} ${text}`.trim();
}
