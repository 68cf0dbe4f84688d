import { workTypes } from '../../../src/highways/records.ts';
import { area, type AskedByUser, forStaff, refuse } from '../../area.ts';
import { readText } from '../../reading.ts';

/** Reads a works order by its key words and postcodes, in place of the AI service. */

const [lighting, sign, cable, pillar, column] = workTypes;

const keyWords = [
  [pillar, /feeder|pillar/i],
  [cable, /cable|joint/i],
  [column, /(install|erect|new)\b.*\bcolumn/i],
  [sign, /\bsigns?\b/i],
  [lighting, /lamp|lantern|light/i],
] as const;

async function extractJob({ body: { order_text = '', order_file } }: AskedByUser) {
  const isText = order_file instanceof File && /\.txt$/i.test(order_file.name);
  const order = `${order_text}\n${isText ? readText(await order_file.bytes()) : ''}`.trim();
  if (!order) {
    throw refuse(
      400,
      order_file
        ? 'The local stand-in reads only typed orders and TXT files.'
        : 'Paste an order or choose its file first.',
    );
  }
  const after = (label: string) =>
    [...order.matchAll(new RegExp(`^\\s*(?:${label}):(.+)`, 'gim'))].map(([, text = '']) => text.trim());
  const named = after('location|address|site');
  return {
    suggestion: {
      work_type: keyWords.find(([, words]) => words.test(order))?.[0],
      client: after('client|customer|contract')[0],
      locations: named.length > 0 ? named : [...new Set(order.match(/\b[A-Z]{1,2}\d[A-Z\d]? ?\d[A-Z]{2}\b/g))],
      source: 'Read by rule by the local stand-in, not by an AI',
    },
  };
}

export default area({ routes: { 'POST /api/highways/ai/extract-job': forStaff(extractJob) } });
