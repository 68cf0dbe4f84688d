import { html, render } from 'lit-html';
import { byId, input } from '../ui/by-id.ts';
import { placeOf } from './forms.ts';
import { type DirectoryCard, sampleUsers } from './sample-users.ts';
import { avatar, statusBadge } from './views.ts';

const card = ({ id, fullName, email, mobile, jobRole, role, status, profileImage, company }: DirectoryCard) =>
  html`<a class="bv-card bv-cardBody" href="/operative/operative-profile?id=${id}">
    <div class="person">
      ${profileImage ? html`<img class="avatar" src=${profileImage} alt=${fullName} />` : avatar(fullName)}
      <div>
        <h2>${fullName}</h2>
        <p class="bv-meta">${jobRole ?? role}</p>
      </div>
    </div>
    <div>
      <p>${email}</p>
      <p>${mobile ?? 'Not provided'}</p>
      <p>${company ?? 'Test Company Ltd'}</p>
    </div>
    <div class="bv-row">${statusBadge(status || 'pending')}<span class="bv-btn small end">View Profile</span></div>
  </a>`;

const grid = placeOf('cards');

function filterUsers() {
  const term = input('search').value.toLowerCase();
  const admits = (filter: string, value: string) => ['all', value].includes(input(filter).value);
  const shown = sampleUsers.filter(
    ({ fullName, email, mobile = '', role, status }) =>
      [fullName, email, mobile].some((text) => text.toLowerCase().includes(term)) &&
      admits('role', role) &&
      admits('status', status),
  );
  render(shown.map(card), grid);
  grid.hidden = shown.length === 0;
  byId('nobody').hidden = shown.length > 0;
}

byId('filters').addEventListener('input', filterUsers);
filterUsers();
