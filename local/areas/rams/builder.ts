/*
 * Tells who is on which site, builds a RAMS with its toolbox talk, and suggests hazards for a
 * photo. For a pack, the request is first checked and turned into one Work, and both documents are
 * written from it, so they agree on site, trade and hazards. Each is rendered once, and the same
 * HTML is filed on the site's drive and returned as the preview.
 */
import type { AreaPhotoSuggestions, RamsHazardRow, RamsSequenceStep } from '../../../src/rams/records.ts';
import { asText, safeArray } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forStaff, forUsers, found, refuse } from '../../area.ts';
import { asHtml } from '../../paper.ts';
import { users } from '../../people.ts';
import { letterheadOf } from '../company/records.ts';
import { fileAt, fileDocument } from '../drive/records.ts';
import { siteNamed, sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { allOf, topicsFor, topicsNamedIn, writeTalk } from '../toolbox/records.ts';
import { namedHazards, ppeFor, topicsOfWork, warningOf, type Work, writeRams } from './writing.ts';

function assignments(asked: AskedByUser) {
  // Memberships know people by e-mail address, but the reply needs uids, so this map leads from
  // one to the other.
  const uids = new Map(
    users(asked.store, asked.company)
      .all()
      .map(({ email, uid }) => [email, uid]),
  );
  const everybody = members(asked).all();
  // The empty array drops a member of another site, and also one whose address belongs to no user
  // of the company. The match is on the site's record id, while the reply is keyed by its site_id.
  const onSite = (id: number) =>
    everybody.flatMap(({ site_pk, user_email }) => (site_pk === id && uids.get(user_email)) || []);
  const sites = sitesOf(asked).all();
  return { ok: true, sites: Object.fromEntries(sites.map(({ id, site_id }) => [site_id, { user_uids: onSite(id) }])) };
}

/**
 * Printed where the site has no hospital or muster point on record, so the gap shows in the
 * document instead of an empty line.
 */
const notRecorded = 'not recorded. Ask the site manager before work starts.';

function workAsked(asked: AskedByUser): Work {
  const { body, store, company, user } = asked;
  const site = siteNamed(asked, asked.body.site_id);
  const trade = asText(body.trade_type);
  // The uids are looked up within the caller's company, so the sign-off sheet cannot list somebody
  // from another one.
  const team = safeArray(body.operative_uids).map((uid) =>
    found(users(store, company).first({ uid: asText(uid) }), 'Operative'),
  );
  const drawings = safeArray(body.drawing_paths).map((path) => fileAt(asked, path));
  // Drawings are compared by the site's site_id, not its record id. One drawing from elsewhere
  // refuses the whole pack.
  if (drawings.some((drawing) => drawing.site !== site.site_id)) throw refuse(400, 'A drawing belongs to another site');
  // Without a title one is put together, with "General" for a missing trade: "RAMS - General - "
  // and the site's name. It also becomes the file's name.
  return {
    title: asText(body.title) || `RAMS - ${trade || 'General'} - ${site.site_name}`,
    facts: {
      Site: `${site.site_id}, ${site.site_name}`,
      'Nearest A&E': asText(site.nearest_ae) || notRecorded,
      'Muster point': asText(site.muster_point) || notRecorded,
      'Prepared by': user.contact_name,
    },
    trade,
    scope: asText(body.scope),
    steps: safeArray<RamsSequenceStep>(body.sequence).map((step) => asText(step?.title)),
    hazards: safeArray<RamsHazardRow>(body.hazards).map((row) => ({
      ...row,
      hazard: asText(row?.hazard),
      controls: asText(row?.controls),
    })),
    more: [
      { heading: 'Drawings', items: drawings.map(({ name }) => name) },
      {
        heading: 'Briefing and sign-off',
        table: [['Name', 'Signature', 'Date'], ...team.map(({ contact_name }) => [contact_name, '', ''])],
      },
    ],
  };
}

function generatePack(asked: AskedByUser) {
  const work = workAsked(asked);
  // The warning is put first so that it heads the talk's facts, ahead of the site and the muster
  // point.
  const talkFacts = { Warning: warningOf(work), ...work.facts };
  const talk = writeTalk(`Toolbox talk - ${work.title}`, work.scope, topicsOfWork(work), talkFacts, ppeFor(work));
  const ownHazards = namedHazards(work).map(([hazard, controls]) => `${hazard}: ${controls}`);
  // The job's own hazards come before the talk's general sections. When none are named the section
  // is left out, so no heading stands empty.
  const forThisJob = ownHazards.length > 0 ? [{ heading: 'On this job', items: ownHazards }] : [];
  const letterhead = letterheadOf(asked);
  const preview = {
    rams_html: asHtml(writeRams(work), letterhead),
    toolbox_html: asHtml({ ...talk, sections: [...forThisJob, ...talk.sections] }, letterhead),
  };
  const site = siteNamed(asked, asked.body.site_id).site_id;
  // Both documents are rendered before this step, so a failure while writing them files neither.
  const saved = asked.store.together(() => ({
    rams_html: fileDocument(asked, { site, docType: 'rams', name: `${work.title}.html`, content: preview.rams_html }),
    toolbox_html: fileDocument(asked, {
      site,
      docType: 'toolbox',
      name: `${talk.title}.html`,
      content: preview.toolbox_html,
    }),
  }));
  return { ok: true, saved, preview };
}

/** Without eyes the stand-in has only the photo's name and the trade to go by. */
function analyzePhoto(asked: AskedByUser) {
  const { photo, trade_type } = asked.body;
  // Called for its check of the site alone; the result is not used.
  siteNamed(asked, asked.body.site_id);
  if (!(photo instanceof File) || !photo.type.startsWith('image/')) throw refuse(400, 'This file is not a photo');
  const likely = topicsFor(photo.name, asText(trade_type));
  // The hazards come from topics named in the file's name only, while the topic and the questions
  // also draw on the trade. Each hazard is one line, such as "Dust | Wet the cut. Wear a mask".
  // Without a likely topic, toolbox_topic is undefined.
  const suggestions: AreaPhotoSuggestions = {
    hazards_lines: topicsNamedIn(photo.name).map(({ title, controls }) => `${title} | ${controls.join('. ')}`),
    toolbox_topic: likely[0]?.title,
    questions: allOf(likely, 'questions'),
  };
  return { ok: true, ai: false, suggestions };
}

export default area({
  routes: {
    'GET /api/site-assignments/get': forUsers(assignments),
    'POST /api/rams-builder/generate': forStaff(generatePack),
    'POST /api/rams-builder/analyze-photo': forStaff(analyzePhoto),
  },
});
