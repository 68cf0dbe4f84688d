import { asText, firstText } from '../../../src/runtime/text.ts';
import { area, forUsers } from '../../area.ts';
import { checkDrawing, olderSignatures, signerOf } from './records.ts';

/** Four addresses, each with its own names for the same things. */
const keep = forUsers((asked) => {
  const { body, user } = asked;
  const signature = firstText(body.signature, body.signature_data);
  checkDrawing(signature);
  const signer = signerOf(asked, firstText(body.operativeId, body.operative_id, user.id));
  olderSignatures(asked).add({
    operative_id: signer.id,
    name: asText(body.name) || signer.contact_name,
    document: firstText(body.ramsDocId, body.rams_document_id, body.document_type),
    signature,
    signed_at: new Date().toISOString(),
  });
  return { ok: true, success: true, message: 'Signature saved.' };
});

export default area({
  routes: {
    'POST /api/rams/signature': keep,
    'POST /api/signature/save': keep,
    'POST /api/save-rams-signature': keep,
    'POST /api/save-signature': keep,
  },
});
