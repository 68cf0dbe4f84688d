import { html, render } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { live } from 'lit-html/directives/live.js';
import { firstText } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { growingList, rowsAtATime } from '../../ui/table.ts';
import type { CompanyUser } from '../requests.ts';

/** Who goes into the pack. The ticks are kept here, for a long list has boxes for its first people only. */

const area = byId('operatives');
let people: CompanyUser[] = [];
let ticked = new Set<string>();

const uidOf = ({ uid }: CompanyUser) => String(uid);
const isTicked = (person: CompanyUser) => ticked.has(uidOf(person));

export const getSelectedOperativeUids = () => people.filter(isTicked).map(uidOf);

export function renderOperatives(users: readonly CompanyUser[], assigned: readonly string[]) {
  people = users.filter(({ uid }) => uid);
  ticked = new Set(assigned);
  // The site's own people must not be among those who are not drawn yet.
  if (people.length > rowsAtATime) people.sort((one, other) => Number(isTicked(other)) - Number(isTicked(one)));
  draw();
  area.scrollTop = area.querySelector(':checked')?.parentElement?.offsetTop ?? 0;
}

export function toggleAllOperatives(on: boolean) {
  if (people.length === 0) return;
  ticked = new Set(on ? people.map(uidOf) : []);
  draw();
}

const count = () => write('operativeCount', `${getSelectedOperativeUids().length} selected`);

function draw() {
  const boxes = growingList({ length: people.length, view: (shown) => people.slice(0, shown).map(box) });
  render(keyed(people, people.length > 0 ? boxes : 'No users found for company.'), area);
  count();
}

function box(person: CompanyUser) {
  const { uid, display_name, email, role } = person;
  return html`<label class="bv-choice">
    <input type="checkbox" value=${uid} .checked=${live(isTicked(person))} @change=${takeTick} />
    ${firstText(display_name, email, uid)}${role ? ` (${role})` : ''}
  </label>`;
}

function takeTick({ target }: Event) {
  const { checked, value } = target as HTMLInputElement;
  if (checked) ticked.add(value);
  else ticked.delete(value);
  count();
}
