import { html } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { badge } from '../../ui/badge.ts';
import { readPicture } from '../../ui/picture-store.ts';
import { isColour } from '../records.ts';
import { type Brand, defaultsBrand, type Features } from './stored.ts';

/** What the admin panel's right card shows. Each button names what it does in `data-do`. */

const rolesAddress = '/subcontractor/admin/roles-permissions';

const features = [
  [
    'ai_rams',
    'AI RAMS',
    'Generate RAMS + addendums (demo toggle)',
    'Generate RAMS + addendums for works like drainage, concrete, lifting.',
  ],
  [
    'toolbox',
    'AI Toolbox Talks',
    'Create toolbox talks from hazards/photos + send for signatures',
    'Create toolbox talks from site hazards + photos + send for signatures.',
  ],
  [
    'audits',
    'Safety / QA / Environmental Audits',
    'Audit tool with actions + reminders + dashboards',
    'Audit templates + photo evidence + actions + reminders.',
  ],
  [
    'plant',
    'Plant Manager',
    'Log defects, assign actions, close out with evidence',
    'Log defects, assign actions, close outs, inspection reminders.',
  ],
] as const;

const standards = [
  ['ISO 9001', 'Quality Management', true],
  ['ISO 14001', 'Environmental Management', false],
  ['ISO 45001', 'Health & Safety Management', true],
  ['CHAS / SMAS', 'SSIP schemes', false],
  ['Achilles / Constructionline', 'Prequalification', false],
] as const;

const note = (text: string) => html`<p class="bv-meta">${text}</p>`;
const button = (label: string, action: string, look = '') =>
  html`<button type="button" class="bv-btn ${look}" data-do=${action}>${label}</button>`;
const cancelOr = (label: string, action: string) =>
  html`<div class="bv-buttons">${button('Cancel', 'snapshot')}${button(label, action, 'primary')}</div>`;
const entry = (title: string, text: string, end: unknown) =>
  html`<li>
    <div><b>${title}</b><span class="bv-meta">${text}</span></div>
    ${end}
  </li>`;
const field = (name: string, label: string, value = '', placeholder = '', type = 'text') =>
  html`<label
    >${label}<input class="bv-input" type=${type} name=${name} .value=${value} placeholder=${placeholder}
  /></label>`;

function logo({ logoDataUrl }: Brand) {
  const picture = (address: string) => html`<img src=${address || defaultsBrand.logoDataUrl} alt="Company logo" />`;
  return html`<div class="logoBox">${until(readPicture(logoDataUrl).then(picture))}</div>`;
}

const switches = (stored: Features, words: 'short' | 'long') =>
  features.map(
    ([name, title, short, long]) =>
      html`<label class="switchRow">
        <span>${title}<span class="bv-meta">${words === 'short' ? short : long}</span></span>
        <input type="checkbox" role="switch" name=${name} .checked=${stored[name]} />
      </label>`,
  );

export const snapshotView = (brand: Brand, stored: Features) =>
  html`<div class="bv-row">
      <div class="grow">
        <h3>${brand.companyName}</h3>
        ${note(`Subcontractor account | ${brand.email}`)}
      </div>
      ${logo(brand)}
    </div>
    ${switches(stored, 'short')}
    <div class="bv-buttons">${button('Reload', 'snapshot')}${button('Save Settings', 'saveSnapshot', 'primary')}</div>`;

export const usersView = () =>
  html`${note('Demo view for tomorrow: invite users and assign roles. Later this will connect to your user database.')}
    <div>
      <h3>Invite New User</h3>
      ${note('Sends invite link (demo only)')}
    </div>
    ${field('email', 'Email', '', 'name@company.example', 'email')}
    ${field('role', 'Role', '', 'e.g. Site Manager / Engineer / Operative')}
    <div class="bv-buttons">
      <a class="bv-btn" href=${rolesAddress}>Manage Roles</a>${button('Send Invite', 'sendInvite', 'primary')}
    </div>
    <p class="bv-meta">
      Tip: real invitations are sent from the <a href="/subcontractor/admin/users-directory#invite">users directory</a>.
    </p>`;

export const brandingView = (brand: Brand, previewLogo: (event: Event) => unknown) =>
  html`${note('Branding applies across pages + professional PDFs (logo, header, footer). Demo saves in browser.')}
    <div class="bv-row">
      ${logo(brand)}
      <label class="grow"
        >Logo<span class="bv-meta">Upload a new company logo</span
        ><input class="bv-input" type="file" name="logo" accept="image/*" @change=${previewLogo}
      /></label>
    </div>
    <div class="bv-fields">
      ${field('companyName', 'Company Name', brand.companyName)}
      ${field('brandColor', 'Brand Colour', isColour(brand.brandColor) ? brand.brandColor : defaultsBrand.brandColor, '', 'color')}
      ${field('email', 'Email', brand.email, '', 'email')} ${field('phone', 'Phone', brand.phone, '', 'tel')}
      <label class="wide">Address<textarea class="bv-input" name="address" .value=${brand.address}></textarea></label>
    </div>
    ${cancelOr('Save Branding', 'saveBranding')}`;

export const featuresView = (stored: Features) =>
  html`${note('Turn modules on/off per company to keep the app simple for each client.')} ${switches(stored, 'long')}
  ${cancelOr('Save', 'saveFeaturesPanel')}`;

export const accreditationsView = () =>
  html`${note('This will drive auto-checklists, renewals and compliance dashboards.')}
    <ul class="bv-list">
      ${standards.map(([name, topic, isEnabled]) => entry(name, topic, isEnabled ? badge('Enabled', 'good') : badge('Optional', 'warn')))}
    </ul>
    ${note('Later: audits + document folders auto-map to these standards (evidence ready for renewal).')}`;

export const exportsView = () =>
  html`${note('Export your settings now; they can be moved to the backend later.')}
    <ul class="bv-list">
      ${entry('Export Branding JSON', 'Company name, logo, colour, contact details', button('Export', 'exportBrand', 'small'))}
      ${entry('Export Feature Toggles JSON', 'Which modules are enabled for this company', button('Export', 'exportFeatures', 'small'))}
      ${entry('Open Roles & Permissions', 'Export RBAC config from roles page', html`<a class="bv-btn small" href=${rolesAddress}>Open</a>`)}
    </ul>
    ${note('Later: scheduled backups + audit logs + encryption keys and access reporting.')}`;
