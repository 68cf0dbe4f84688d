import type { FormRecommendation, QuickAnalyzeResult } from '../../../src/forms/library/assistant/records.ts';
import { blankForms, type FormKey } from '../../../src/forms/library/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, forStaff, refuse } from '../../area.ts';

/** Stands in for the service that recommends forms: it looks for words in the description of the work. */

interface Rule {
  words: RegExp;
  form: FormKey;
  why: string;
  frequency: string;
  priority: 'High' | 'Medium' | 'Low';
  isMandatory?: true;
  trade?: string;
  hazard?: string;
}

const rules: Rule[] = [
  {
    words: /\b(electric\w*|cabl\w+|wiring|circuits?|lighting)\b/i,
    form: 'electricalTest',
    why: 'BS 7671:2018 compliance',
    frequency: 'Periodic',
    priority: 'High',
    isMandatory: true,
    trade: 'electrical',
    hazard: 'electrical',
  },
  {
    words: /\b(concrete|pour\w*|slabs?|formwork)\b/i,
    form: 'concretePour',
    why: 'Slump and cube tests to BS EN 206',
    frequency: 'Per Activity',
    priority: 'High',
    trade: 'concrete',
    hazard: 'wet_cement',
  },
  {
    words: /\b(highways?|roads?|carriageways?|surfacing|asphalt)\b/i,
    form: 'highway',
    why: 'Measurements against the specification',
    frequency: 'Daily',
    priority: 'High',
    trade: 'highways',
    hazard: 'live_traffic',
  },
  {
    words: /\b(height|roof\w*|scaffold\w*|towers?|mewps?)\b/i,
    form: 'harness',
    why: 'Pre-use check of fall protection',
    frequency: 'Daily',
    priority: 'High',
    isMandatory: true,
    hazard: 'work_at_height',
  },
  {
    words: /\bscaffold\w*/i,
    form: 'scaffoldTube',
    why: 'Inspection before first use and every seven days',
    frequency: 'Weekly',
    priority: 'High',
    isMandatory: true,
    trade: 'scaffolding',
    hazard: 'work_at_height',
  },
  {
    words: /\b(step)?ladders?\b/i,
    form: 'ladder',
    why: 'Pre-use check of access equipment',
    frequency: 'Daily',
    priority: 'High',
    isMandatory: true,
    hazard: 'work_at_height',
  },
  {
    words: /\b(excavat\w+|trench\w*|dig\w*|drainage)\b/i,
    form: 'excavator',
    why: 'Pre-use check of plant',
    frequency: 'Daily and Weekly',
    priority: 'High',
    isMandatory: true,
    trade: 'groundworks',
    hazard: 'buried_services',
  },
  {
    words: /\b(chemicals?|solvents?|paint\w*|resins?|dust|silica)\b/i,
    form: 'coshh',
    why: 'COSHH Regulations 2002',
    frequency: 'Per Substance',
    priority: 'High',
    isMandatory: true,
    hazard: 'hazardous_substances',
  },
  {
    words: /\b(deliver\w+|materials?|steel|rebar)\b/i,
    form: 'materialDelivery',
    why: 'Conformance of what is built in',
    frequency: 'Daily',
    priority: 'Medium',
  },
  {
    words: /\b(install\w*|brick\w*|finish\w*|plaster\w*|build\w*|construct\w*)\b/i,
    form: 'dailyQuality',
    why: 'ISO 9001 control of production',
    frequency: 'Daily',
    priority: 'Medium',
  },
  {
    words: /\b(defects?|rework|remedial|snag\w*)\b/i,
    form: 'nonConformance',
    why: 'Root cause and corrective action',
    frequency: 'As Needed',
    priority: 'Low',
  },
];

function analyse(work: string): QuickAnalyzeResult {
  const met = rules.filter(({ words }) => words.test(work));
  const recommend = ({ words, form, why, frequency, priority, isMandatory }: Rule): FormRecommendation => ({
    form_id: blankForms[form].code,
    title: blankForms[form].title,
    frequency,
    priority,
    reasons: [why, `The local stand-in found the word "${words.exec(work)![0]}"`],
    mandatory: isMandatory ?? false,
  });
  return {
    recommendations: met.map(recommend),
    identified_trades: met.flatMap(({ trade }) => trade ?? []),
    identified_hazards: [...new Set(met.flatMap(({ hazard }) => hazard ?? []))],
  };
}

export default area({
  routes: {
    'POST /api/form-recommendations/quick-analyze': forStaff(({ body }) => {
      const work = asText(body.work_description);
      if (!work || !asText(body.site_id)) throw refuse(400, 'Name the site and describe the work', { success: false });
      return { success: true, data: analyse(work) };
    }),
  },
});
