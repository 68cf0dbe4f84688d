/*
 * Makes codes that open one operative's training records for a limited time, sends them as links
 * and answers whoever presents one. The code itself goes back to the caller when it is made, and
 * later requests find its record by fingerprint. Sending, validating and fetching a picture all go
 * through shareOf, which checks that the code still runs. The company comes from the share itself,
 * so a reader needs no account to reach the right records.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type Asked, type AskedByUser, forAnyone, forUsers, found, isStaff, refuse } from '../../area.ts';
import { users } from '../../people.ts';
import { cardImageReply, trainingRecords } from '../training/records.ts';
import { byEmail, bySms } from './delivery.ts';
import { checkedEmail, day, fingerprintOf, hasEnded, newSecret, readableCode, shareCodes } from './records.ts';

/** A code lets whoever holds it read one operative's training records, and see their cards, until it runs out. */

function checkMayShare({ user }: AskedByUser, operative_id: unknown) {
  if (operative_id !== user.id && !isStaff(user)) throw refuse(403, 'You can share your own records only');
}

function generate(asked: AskedByUser) {
  const { store, company, user, body } = asked;
  const { operative_id, expires_in_days = 7 } = body;
  checkMayShare(asked, operative_id);
  // Somebody else's id is looked up within the caller's own company, so staff cannot make a code
  // for an operative of another one.
  const holder = operative_id === user.id ? user : found(users(store, company).get(operative_id), 'Operative');
  // The range is written as a negation so that a value that is not a number fails as well: "abc"
  // is neither below 1 nor above 90. Both ends are allowed.
  if (!(expires_in_days >= 1 && expires_in_days <= 90)) throw refuse(400, 'A code can last from 1 to 90 days');
  const [code, secret] = newSecret(expires_in_days * day, readableCode(12));
  shareCodes(asked).add({ ...secret, company_id: company, made_by: user.id, operative_id: holder.id });
  // The first 16 characters of the timestamp run from the year to the minute, so seconds are
  // dropped from what the user sees.
  return { code, expires_at: `${secret.expires_at.slice(0, 16).replace('T', ' ')} UTC` };
}

function shareOf({ store }: Asked, code: unknown) {
  // A code typed in small letters still matches, because it is put in capitals before its
  // fingerprint is taken. The search covers all companies, since the code is the only thing the
  // reader brings.
  const share = shareCodes.everywhere(store).first({ fingerprint: fingerprintOf(asText(code).toUpperCase()) });
  if (!share || hasEnded(store, share)) throw refuse(404, 'Invalid or expired code');
  const reach = { store, company: share.company_id };
  return { ...share, reach, records: trainingRecords(reach).all({ operative_id: share.operative_id }) };
}

function send(asked: AskedByUser) {
  const { code, email, phone } = asked.body;
  const { company_id, operative_id } = shareOf(asked, code);
  // shareOf also finds codes of other companies. Here they get the same answer as an unknown code,
  // so the sender does not learn that one exists.
  if (company_id !== asked.company) throw refuse(404, 'Invalid or expired code');
  checkMayShare(asked, operative_id);
  const link = `${asked.origin}/redeem-share?code=${encodeURIComponent(code)}`;
  const text = `${asked.user.contact_name || asked.user.email} shares training records with you: ${link}`;
  // When both an e-mail address and a phone number are sent, only the e-mail goes out.
  const { error } = email ? byEmail(asked, checkedEmail(email), text) : bySms(asked, asText(phone), text);
  if (error) throw refuse(400, error);
}

export default area({
  routes: {
    'POST /api/access/generate': forUsers(generate),
    'POST /api/access/send': forUsers(send),
    'GET /api/access/validate/:code': forAnyone((asked) => ({
      records: shareOf(asked, asked.params.code).records.map(
        ({ id, name, cscs_number, plant_expiry, doc_front_path }) => ({
          name,
          cscs_number,
          plant_expiry,
          // The picture's own address answers its company only.
          doc_front_path: doc_front_path && `shared/${asked.params.code}/${id}`,
        }),
      ),
    })),
    'GET /api/uploads/shared/:code/:record': forAnyone((asked) => {
      const { reach, records } = shareOf(asked, asked.params.code);
      // The picture is sought among the shared operative's records only, so a code does not open
      // anybody else's card. Ids are compared as text because the one from the path is text.
      const record = records.find(({ id }) => String(id) === asked.params.record);
      return cardImageReply(reach, found(record?.doc_front_path ?? undefined, 'Picture'));
    }),
  },
});
