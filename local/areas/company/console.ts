/*
 * Answers the company admins' older console: the company's details and preferences, its sites, its
 * users and the card images they uploaded. Whatever adds or changes a site goes through
 * `siteFields` and `placeIn`, so that an address and its position on the map change together.
 * Preferences are saved a section at a time, and each section is built in full from the request.
 * `placeIn` and `addCompanySite` are exported for use elsewhere, and no route here calls the
 * latter.
 */
import { type CompanyMeRecord } from '../../../src/company/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, fileAnswer, forCompanyAdmins, refuse } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import { companies, users } from '../../people.ts';
import { driveFiles, folderPacks, pathsOf } from '../drive/records.ts';
import { companyNameOf, companyOperatives } from '../people/records.ts';
import { findAddress } from '../sites/geography/finding.ts';
import { currentSites, type SavedSite, siteAsked, sitesOf, withFormerName } from '../sites/records.ts';
import { cardImageReply, trainingRecords } from '../training/records.ts';
import { brandings, changePreferences, nextJobNumber, preferencesOf } from './records.ts';

/** The older console's view of the company: its settings, sites, users and uploads. */

const templates = [
  {
    folder: 'Inspections',
    file: 'Ladder inspection',
    type: 'Checklist',
    iso: true,
    page: 'form-004-ladder-inspection',
  },
  { folder: 'Plant', file: 'PUWER register', type: 'Register', iso: true, page: 'form-011-puwer-register' },
  {
    folder: 'Risk assessments',
    file: 'Workpoint risk assessment',
    type: 'Form',
    iso: false,
    page: 'form-014-workpoint-risk-assessment',
  },
].map(({ page, ...template }) => ({ ...template, path: `subcontractor/blank forms/${page}` }));

/** The drive hands out the documents themselves; this is the list of all of them. */
function everythingListed(asked: AskedByUser) {
  // `pathsOf(asked)` is called once and returns the function that turns each file of the drive
  // into its path.
  const pdf = makePdf({
    title: `Templates and documents of ${companyNameOf(asked)}`,
    subtitle: 'The local stand-in lists them. Download the files themselves from Kestrelbox.',
    sections: [
      { heading: 'Templates', table: [['Template', 'Folder'], ...templates.map(({ file, folder }) => [file, folder])] },
      { heading: 'Documents', paragraphs: driveFiles(asked).all().map(pathsOf(asked)) },
    ],
  });
  return fileAnswer(pdf, 'application/pdf', 'templates-and-documents.pdf');
}

/** A site at another address is at another place: its old pin would keep the fence where nobody works. */
export function placeIn(location: unknown, site?: SavedSite) {
  // With the same address only `address` is returned, so a change leaves the stored position
  // alone. With another, the undefined `lat` and `lng` come first and `findAddress` overwrites
  // them if it finds the place; in the reverse order they would wipe out what was found.
  const address = asText(location);
  return address === asText(site?.address)
    ? { address }
    : { address, lat: undefined, lng: undefined, ...findAddress(address) };
}

/**
 * Name and location are both required, also when only one of them changes. Pass `site` for a
 * change, so that its address can be compared; without it the place is looked up.
 */
function siteFields({ name, location }: Record<string, unknown>, site?: SavedSite) {
  if (!asText(name) || !asText(location)) throw refuse(400, 'A site needs a name and a location');
  return { site_name: asText(name), ...placeIn(location, site) };
}

/** The older way of adding a site: a name and a place, and the next job number. */
export function addCompanySite(asked: AskedByUser) {
  const { body, company } = asked;
  // `admit` compares only `company_id`, `companyId` and `company_key`, so this name for the
  // company has to be checked here. The match is exact: "default" does not stand for the user's
  // own company as it does there.
  if (String(body.subcontractor_id) !== company) throw refuse(403, 'This belongs to another company');
  // Refuses an incomplete site before a job number is asked for or anything is stored.
  const fields = siteFields(body);
  const site_id = nextJobNumber(asked);
  // The one number is stored under three names, `site_id`, `job_no` and `job_number`, and they
  // must agree.
  sitesOf(asked).add({
    ...fields,
    site_id,
    job_no: site_id,
    job_number: site_id,
    company_id: company,
    status: 'live',
    date_created: new Date().toISOString(),
    meta: {} as SavedSite['meta'],
  });
  // The shared `site_id` ties the folder pack to its site, so the number has to be known by now.
  folderPacks(asked).add({ site_id, site_name: fields.site_name, mirrored: false });
}

/**
 * In `GET /api/company/me` an empty branding address falls through to the one given at
 * registration, and the notification switches have defaults until they are first saved. Deleting a
 * site only marks it as archived, so its record stays for whatever refers to it; `void` makes the
 * answer a plain `{ ok: true }`.
 */
export default area({
  routes: {
    'GET /api/company/me': forCompanyAdmins((asked): CompanyMeRecord => ({
      id: asked.company,
      name: companyNameOf(asked),
      email:
        brandings(asked).first({})?.email ||
        companies(asked.store).first({ company_id: asked.company })?.registration?.email,
      num_sites: currentSites(asked).length,
      num_operatives: companyOperatives(asked).length,
      ...(preferencesOf(asked).notifications ?? { notify_email: true, notify_sms: false, notify_in_app: true }),
    })),
    'PATCH /api/company/notification-preferences': forCompanyAdmins((asked) => {
      const { notify_email, notify_sms, notify_in_app, sms_number } = asked.body;
      // Only a real `true` switches a channel on. One that is left out, or sent as the text
      // "true", is saved as off, so the screen has to send all three each time.
      changePreferences(asked, {
        notifications: {
          notify_email: notify_email === true,
          notify_sms: notify_sms === true,
          notify_in_app: notify_in_app === true,
          sms_number: asText(sms_number),
        },
      });
    }),

    'GET /api/filing/templates': forCompanyAdmins(() => ({
      folders: templates.map(({ folder }) => folder),
      suggestions: templates,
    })),
    'GET /api/filing/settings': forCompanyAdmins((asked) => preferencesOf(asked).filing ?? {}),
    'POST /api/filing/settings': forCompanyAdmins((asked) => {
      const { cloud_provider, local_folder, template_folder } = asked.body;
      // A missing provider is refused as well: having no cloud storage must be said with "none".
      if (!['none', 'onedrive', 'kdrive'].includes(cloud_provider)) throw refuse(400, 'There is no such cloud storage');
      changePreferences(asked, {
        filing: { cloud_provider, local_folder: asText(local_folder), template_folder: asText(template_folder) },
      });
    }),
    'GET /api/filing/download-all': forCompanyAdmins(everythingListed),

    'GET /api/company/sites': forCompanyAdmins((asked) => ({
      sites: currentSites(asked).map(({ id, site_name, address }) => ({ id, name: site_name, location: address })),
    })),
    'PUT /api/company/sites/:id': forCompanyAdmins((asked) => {
      const site = siteAsked(asked);
      // The site as it was goes in twice: `siteFields` needs its address to decide whether the
      // position stays, and `withFormerName` needs its old name.
      sitesOf(asked).change(site.id, withFormerName(site, siteFields(asked.body, site)));
    }),
    'DELETE /api/company/sites/:id': forCompanyAdmins(
      (asked) => void sitesOf(asked).change(siteAsked(asked).id, { archived: true }),
    ),

    'GET /api/auth/users': forCompanyAdmins(({ store, company }) => ({
      users: users(store, company)
        .all()
        .map(({ id, email, role, joined_at }) => ({ id, email, role, created_at: joined_at })),
    })),
    'GET /api/admin/uploads': forCompanyAdmins((asked) => ({
      uploads: trainingRecords(asked)
        .all(({ doc_front_path, doc_back_path }) => Boolean(doc_front_path || doc_back_path))
        .map(({ id, name, cscs_number, doc_front_path, doc_back_path, created_at }) => ({
          id,
          name,
          cscs_number,
          doc_front_path,
          doc_back_path,
          created_at,
        })),
    })),
    'GET /api/admin/uploads/:path{.+}': forCompanyAdmins((asked) => cardImageReply(asked, asked.params.path!)),
  },
});
