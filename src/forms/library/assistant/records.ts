import { blankForms, formAddress, type FormKey } from '../records.ts';

export interface FormRecommendation {
  form_id: string;
  title: string;
  frequency: string;
  priority: string;
  reasons: string[];
  mandatory: boolean;
}

export interface QuickAnalyzeResult {
  recommendations: FormRecommendation[];
  identified_trades: string[];
  identified_hazards: string[];
}

export const demoAnswer: QuickAnalyzeResult = {
  recommendations: [
    {
      form_id: 'ISO-01-001',
      title: 'Site Inspection Report',
      frequency: 'Daily',
      priority: 'High',
      reasons: ['Mandatory for all sites', 'HSE compliance requirement'],
      mandatory: true,
    },
    {
      form_id: 'ISO-08-001',
      title: 'Electrical Safe Isolation',
      frequency: 'Per Activity',
      priority: 'High',
      reasons: ['Required for electrical works', 'Critical safety procedure'],
      mandatory: false,
    },
    {
      form_id: 'ISO-08-002',
      title: 'Electrical Test Certificate',
      frequency: 'Periodic',
      priority: 'Medium',
      reasons: ['BS 7671:2018 compliance', 'Required for electrical works'],
      mandatory: false,
    },
  ],
  identified_trades: ['electrical', 'mep'],
  identified_hazards: ['electrical', 'work_at_height'],
};

const recommendable: FormKey[] = [
  'nonConformance',
  'materialDelivery',
  'dailyQuality',
  'highway',
  'concretePour',
  'electricalTest',
];

export function pageOfRecommended(id: string) {
  const form = recommendable.find((key) => blankForms[key].code === id);
  return form ? formAddress(form) : '/subcontractor/forms-library-enhanced';
}
