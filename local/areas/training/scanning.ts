import { randomUUID } from 'node:crypto';
import { area, type AskedByUser, forUsers, refuse } from '../../area.ts';
import { cardImages } from './records.ts';

/**
 * Keeps the pictures of cards. It cannot read them: every card gives the same result, which says so, and no expiry or
 * awarding body, which would make an invented card valid.
 */

const endings: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/heic': 'heic',
};

const sample = {
  name: 'Sample Cardholder',
  number: '00000000',
  qualifications: ['Sample qualification'],
  text: 'Sample data: the local backend reads no pictures.',
};

async function keep(asked: AskedByUser, file: unknown) {
  if (!(file instanceof File) || file.size === 0) throw refuse(400, 'No picture was sent');
  if (!Object.hasOwn(endings, file.type)) throw refuse(415, `${file.name} is not a photo`);
  const name = `${randomUUID()}.${endings[file.type]}`;
  const content = Buffer.from(await file.arrayBuffer()).toString('base64');
  cardImages(asked).add({ name, type: file.type, content, uploaded_by: asked.user.id });
  return name;
}

async function recognise(asked: AskedByUser) {
  const { name, number, qualifications, text } = sample;
  const sides = ['front', 'back'].filter((side) => asked.body[side]);
  if (sides.length === 0) {
    await keep(asked, asked.body.cscs_image);
    return { success: true, name, card_number: number };
  }
  const uploaded_files = await Promise.all(
    sides.map(async (field) => ({ field, name: await keep(asked, asked.body[field]) })),
  );
  const card = { name, cscs_number: number, occupation: 'Operative', card_type: 'card' };
  return { success: true, data: { ...card, qualifications, uploaded_files, raw_text: text } };
}

export default area({
  routes: {
    'POST /api/cscs-ocr': forUsers(recognise),
    'POST /scan': forUsers(async (asked) => {
      const { name, number, qualifications, text } = sample;
      const imageUrl = `/api/uploads/${await keep(asked, asked.body.image)}`;
      return {
        name,
        cardNumber: number,
        qualifications: qualifications.join(', '),
        imageUrl,
        extracted_text: text,
      };
    }),
  },
});
