import { html, render } from 'lit-html';
import { ApiError, reasonOf } from '../runtime/request.ts';
import { readStored, readStoredRecord, writeStored } from '../runtime/stored.ts';
import { wireActions } from '../ui/actions.ts';
import { badge } from '../ui/badge.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, write } from '../ui/by-id.ts';
import { chooseFiles } from '../ui/choose-files.ts';
import { tell } from '../ui/dialogs.ts';
import { whenDropped } from '../ui/drop-zone.ts';
import { fileToDataURL } from '../ui/pictures.ts';
import type { CompanyProfile } from './records.ts';
import { logoAddress, readProfile, sendLogo } from './requests.ts';

/** The company as the backend holds it, or as it was last seen here when the backend does not answer. */

const copyKey = 'onboarding_data';
const uploadButton = byId<HTMLButtonElement>('uploadLogo');
let hasNewLogo = false;

async function loadCompanyProfile() {
  try {
    const profile = await readProfile();
    populateProfile(profile);
    showNotice('');
    writeStored(copyKey, JSON.stringify(profile));
  } catch (failure) {
    const isRefused = failure instanceof ApiError && failure.status >= 400 && failure.status < 500;
    const copy = isRefused ? {} : readStoredRecord<CompanyProfile>(copyKey);
    const hasCopy = Object.keys(copy).length > 0;
    if (hasCopy) populateProfile(copy);
    else loadFromSession();
    showNotice(
      `${hasCopy ? 'This is the profile as you last saw it.' : 'The profile could not be loaded.'} ${reasonOf(failure)}`,
    );
  }
}

function showNotice(text: string) {
  write('profileNoticeText', text);
  byId('profileNotice').hidden = !text;
}

function populateProfile({ company_info, financial_details, logo_path, team_members = [] }: CompanyProfile) {
  byId('profileSample').hidden = true;
  write('email', '-');
  if (company_info) {
    const { companyName, companyReg, industryType, addressLine1, addressLine2, county, postCode } = company_info;
    const street = `${addressLine1 ?? ''} ${addressLine2 ?? ''}`.trim();
    const address = [street, county].filter(Boolean).join(', ');
    const rows = { companyName: companyName || companyReg, companyReg, industry: industryType, address, postCode };
    for (const [id, value] of Object.entries(rows)) write(id, value || 'Not set');
  }
  write('accountsEmail', financial_details?.accountsEmail || 'Not set');
  write('vatNumber', financial_details?.vatNumber || 'Not provided');
  if (logo_path && !hasNewLogo) showLogo(logo_path);
  if (!team_members?.length) return;
  write('teamCount', team_members.length);
  byId('noTeam').hidden = true;
  render(
    team_members.map(
      ({ name, role, email }) =>
        html`<li>
          <div>
            <h3>${name}</h3>
            <span class="bv-meta">${role}</span><span class="bv-meta">${email}</span>
          </div>
          ${badge('Active', 'good')}
        </li>`,
    ),
    byId('teamList'),
  );
}

function loadFromSession() {
  write('companyName', readStored('company_name', 'sessionStorage') || 'Demo Company Ltd');
  write('email', readStored('user_email', 'sessionStorage') || 'office@company.example');
  byId('profileSample').hidden = false;
}

function showLogo(path: string) {
  byId('logoBox').replaceChildren(Object.assign(new Image(), { src: logoAddress(path), alt: 'Company Logo' }));
}

const uploadLogo = ([file]: File[]) =>
  file &&
  whileBusy(uploadButton, 'Uploading…', async () => {
    try {
      hasNewLogo = true;
      showLogo(await fileToDataURL(file));
      const { logo_path, raw } = await sendLogo(file);
      if (raw !== undefined) throw new Error('The reply is no JSON');
      if (logo_path) showLogo(logo_path);
    } catch {
      void tell('Logo preview updated, but server upload failed.');
    }
  });

uploadButton.addEventListener('click', () => chooseFiles({ accept: '.png,.jpg,.jpeg' }).then(uploadLogo));
whenDropped(byId('logoBox'), uploadLogo);
wireActions(document.body, {
  load: { run: loadCompanyProfile, busy: 'Loading…' },
  editCompanyInfo: { run: () => tell('Edit company information feature coming soon!') },
});
void loadCompanyProfile();
