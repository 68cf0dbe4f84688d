/** The questionnaire's questions. The page is built from this table, and a question's name is its name on the wire. */

export interface Question {
  name: string;
  label?: string;
  kind: 'text' | 'lines' | 'email' | 'tel' | 'url' | 'date' | 'choice' | 'box' | 'file';
  required?: boolean;
  placeholder?: string;
  choices?: readonly (string | readonly [value: string, label: string])[];
  rewords?: boolean;
  /** A box: the words after its label. */
  statement?: string;
  /** A file: what its zone says. */
  zone?: [title: string, hint: string];
  multiple?: boolean;
  accept?: string;
}

export interface Group {
  title?: string;
  /** The signature pad stands before the group's questions. */
  isSigned?: boolean;
  questions: Question[];
}

interface Section {
  heading: string;
  hint: string;
  isOptional?: boolean;
  groups: Group[];
}

type More = Partial<Question>;
const required = { required: true };
const reworded = { rewords: true };
const evidence = '.pdf,.jpg,.jpeg,.png,.webp';
const unchosen = ['', 'Select...'] as const;

const asking =
  (kind: Question['kind'], usual?: More) =>
  (name: string, label: string, more?: More): Question => ({ name, label, kind, ...usual, ...more });
const text = asking('text');
const lines = asking('lines', reworded);
const date = asking('date');
const box = asking('box');
const yesNo = asking('choice', { choices: [unchosen, 'Yes', 'No'] });
const confirm = (name: string, statement: string) => box(name, 'I confirm', { statement, ...required });
const file = (name: string, label: string, title: string, hint = 'PDF or photo.', more?: More) =>
  asking('file')(name, label, { zone: [title, hint], accept: evidence, ...more });
const files = (name: string, label: string, title: string, hint = 'Multiple files allowed.', more?: More) =>
  file(name, label, title, hint, { multiple: true, ...more });
const example = (placeholder: string) => ({ placeholder });

const policy = (prefix: string, more?: More) => [
  text(`${prefix}_policy_number`, 'Policy No.', more),
  text(`${prefix}_insurer`, 'Insurer', more),
  date(`${prefix}_expiry`, 'Expiry Date', more),
];

export const sections: Section[] = [
  {
    heading: 'Section 1 - Company Information',
    hint: 'Basic details about your organisation. These are used for onboarding and legal/audit checks.',
    groups: [
      {
        questions: [
          text('company_name', 'Company Name', required),
          text('company_reg_no', 'Company Registration No.', required),
          text('vat_no', 'VAT No. (if applicable)'),
          lines('registered_address', 'Registered Address', required),
          lines('trading_address', 'Trading Address', required),
          text('contact_name', 'Primary Contact Name', required),
          text('contact_email', 'Email Address', { kind: 'email', ...required }),
          text('contact_phone', 'Telephone Number', { kind: 'tel', ...required }),
          text('company_website', 'Company Website', { kind: 'url', placeholder: 'https://...' }),
          text('accounts_contact', 'Key Contact for Accounts', example('Name / Email')),
          file(
            'org_chart',
            'Organisational Chart (optional)',
            'Upload org chart',
            'PDF or image. Drag & drop or click to browse.',
          ),
        ],
      },
    ],
  },
  {
    heading: 'Section 2 - Insurance (Certificates + Key Extensions)',
    hint: 'Upload current certificates. Brontavel can later OCR expiry dates and flag renewals automatically.',
    groups: [
      {
        title: 'Employers Liability (EL)',
        questions: [
          ...policy('el', required),
          yesNo('el_indemnity_to_principals', 'Indemnity to Principals?'),
          text('el_height_restrictions', 'Any height restrictions?', example('e.g. None / 10m limit')),
          file('el_certificate', '', 'Upload EL Certificate', 'PDF or photo.', required),
        ],
      },
      {
        title: 'Public Liability (PL)',
        questions: [
          ...policy('pl', required),
          yesNo('pl_indemnity_to_principals', 'Indemnity to Principals?'),
          yesNo('pl_hotworks_away', 'Hot Works Away?'),
          text('pl_exclusions', 'Any exclusions?', example('e.g. None / Asbestos excluded')),
          file('pl_certificate', '', 'Upload PL Certificate', 'PDF or photo.', required),
        ],
      },
      {
        title: 'Professional Indemnity (PI) - if applicable',
        questions: [
          ...policy('pi'),
          text('pi_limit', 'Limit of Indemnity', example('e.g. £5,000,000 any one claim')),
          text('pi_scope', 'Scope / exclusions', example('e.g. Design only / No façade')),
          file('pi_certificate', '', 'Upload PI Certificate (optional)'),
        ],
      },
      {
        title: 'Contract Works / All Risks (if applicable)',
        questions: [
          text('cw_cover_type', 'Cover type', example('e.g. All risks / specified perils')),
          text('cw_limit', 'Limit', example('e.g. £2,000,000 any one contract')),
          file('cw_certificate', '', 'Upload Contract Works Evidence (optional)'),
        ],
      },
      {
        questions: [
          confirm('insurance_confirm', 'the above insurance information is correct and certificates are current.'),
        ],
      },
    ],
  },
  {
    heading: 'Section 3 - Health & Safety (SSIP / CHAS / Constructionline)',
    hint: 'Policy, responsible persons, and accreditations. Upload evidence where available.',
    groups: [
      {
        questions: [
          yesNo('has_hs_policy', 'Do you have a written H&S Policy?', required),
          text('hs_responsible_person', 'Responsible Person for H&S', required),
          date('hs_last_review', 'Date of last policy review', required),
          file('hs_policy', 'Upload H&S Policy (recommended)', 'Upload H&S Policy'),
        ],
      },
      {
        title: 'Accreditations (tick what applies)',
        questions: [
          box('accred_chas', 'CHAS'),
          box('accred_constructionline', 'Constructionline'),
          box('accred_smas', 'SMAS'),
          box('accred_safecontractor', 'SafeContractor'),
          box('accred_iso45001', 'ISO 45001'),
          box('accred_other', 'Other', { statement: '(specify below)' }),
          text('accred_other_specify', 'Other accreditation (if any)', reworded),
          files('accred_certificates', 'Upload accreditation certificates (optional)', 'Upload accreditation evidence'),
        ],
      },
      {
        questions: [
          confirm('rams_confirmation', 'RAMS will be provided per project and are task & site specific.'),
          confirm('cdm_confirmation', 'compliance with CDM Regulations and site rules.'),
        ],
      },
    ],
  },
  {
    heading: 'Section 4 - Workforce & Competence',
    hint: 'Competence record support (CSCS/CPCS/NPORS/NVQs etc). Upload certificates/photos and we can OCR expiry dates later.',
    groups: [
      {
        questions: [
          text('avg_operatives', 'Average number of operatives', required),
          text('trades_provided', 'Trades provided', {
            placeholder: 'e.g. Civils, drainage, groundworks, surfacing...',
            ...required,
          }),
          files(
            'competence_docs',
            'Competence evidence (recommended)',
            'Upload competence records / cards / certificates',
            'CSCS, CPCS, NPORS, NVQ, SMSTS/SSSTS, First Aid, Asbestos Awareness etc. Multiple files allowed.',
          ),
        ],
      },
    ],
  },
  {
    heading: 'Section 5 - Plant, Tools & Equipment',
    hint: 'LOLER/PUWER/calibration uploads. Later we can QR tag equipment for tracking and checks.',
    groups: [
      {
        questions: [
          yesNo('provides_plant', 'Do you provide your own plant?', required),
          files('loler_certs', 'LOLER Certificates (if applicable)', 'Upload LOLER certificates'),
          files('puwer_records', 'PUWER Records (if applicable)', 'Upload PUWER records'),
          files('calib_certs', 'Calibration Certificates (if applicable)', 'Upload calibration certificates'),
        ],
      },
    ],
  },
  {
    heading: 'Section 6 - Environmental Management',
    hint: 'Supports ISO 14001 and council audits. Add incidents if any in last 3 years.',
    groups: [
      {
        questions: [
          file('env_policy', 'Environmental Policy (recommended)', 'Upload environmental policy'),
          text('waste_carrier_licence', 'Waste carrier licence number (if applicable)'),
          yesNo('env_incidents', 'Environmental incidents in last 3 years?', required),
          lines('waste_disposal_method', 'Waste disposal method', required),
          lines('spill_response', 'Spill response procedures', required),
          lines('env_incidents_details', 'If yes, provide incident details (optional)'),
        ],
      },
    ],
  },
  {
    heading: 'Section 7 - Quality Management',
    hint: 'Supports ISO 9001 style checks and project QA approvals.',
    groups: [
      {
        questions: [
          file('quality_policy', 'Quality Policy (recommended)', 'Upload quality policy'),
          yesNo('uses_itp', 'Inspection & Test Plans used?', required),
          yesNo('has_iso9001', 'ISO 9001 Accreditation?'),
          lines('snagging_process', 'Snagging / defect management process', required),
          file('iso9001_cert', 'Upload ISO 9001 certificate (if applicable)', 'Upload ISO 9001 evidence'),
        ],
      },
    ],
  },
  {
    heading: 'Section 8 - Financial & Commercial',
    hint: 'CIS/UTR and basic payment info. Bank details should be handled securely by backend encryption.',
    groups: [
      {
        questions: [
          text('utr_number', 'UTR Number', required),
          yesNo('cis_status', 'CIS Status', {
            choices: [unchosen, ['registered', 'Registered'], ['not_registered', 'Not registered']],
            ...required,
          }),
        ],
      },
      {
        title: 'Bank details (secure input)',
        questions: [
          text('bank_account_name', 'Account name', required),
          text('bank_sort_code', 'Sort code', { placeholder: '00-00-00', ...required }),
          text('bank_account_number', 'Account number', required),
          confirm('payment_terms_accepted', 'acceptance of payment terms and right-to-work/tax compliance.'),
        ],
      },
      {
        title: 'Turnover (recommended)',
        questions: [
          text('turnover_y1', 'Turnover last year', example('£...')),
          text('turnover_y2', 'Turnover year before', example('£...')),
          text('turnover_forecast', 'Current year forecast', example('£...')),
          yesNo('payments_factored', 'Payments factored?'),
          text('project_value_range', 'Typical project value range', example('e.g. £10k-£250k')),
        ],
      },
    ],
  },
  {
    heading: 'Section 9 - Legal & Compliance Declarations',
    hint: 'Tick to confirm compliance. These are timestamped with your signature and stored for audit.',
    groups: [
      {
        questions: [
          box('decl_hs_compliance', 'Health & Safety compliance', required),
          box('decl_cdm_compliance', 'CDM Regulations compliance', required),
          box('decl_right_to_work', 'Right to work checks', required),
          box('decl_anti_bribery', 'Anti-bribery & corruption', required),
          box('decl_gdpr', 'Data protection (GDPR)', required),
          box('decl_modern_slavery', 'Modern Slavery compliance', {
            statement: '(and agree to provide evidence if requested)',
            ...required,
          }),
          files(
            'supporting_legal_docs',
            'Supporting signed files (optional)',
            'Upload signed policies / acknowledgements (optional)',
            'E.g. Alcohol & drugs policy acknowledgement, H&S code, GDPR processor agreement, modern slavery statement.',
            { accept: `${evidence},.doc,.docx` },
          ),
        ],
      },
      {
        title: 'Digital signature (required)',
        isSigned: true,
        questions: [
          text('signatory_name', 'Signatory name', required),
          text('signatory_position', 'Position', required),
          date('signature_date', 'Date', required),
        ],
      },
    ],
  },
  {
    heading: 'Section 10 - Supporting Files (Optional)',
    hint: 'Upload any other evidence that helps approval (case studies, references, photos, policies).',
    isOptional: true,
    groups: [
      {
        questions: [
          files('supporting_docs', '', 'Upload supporting files', 'Multiple files allowed. Drag & drop supported.', {
            accept: `${evidence},.doc,.docx,.xls,.xlsx`,
          }),
        ],
      },
    ],
  },
];

export const questions = sections.flatMap(({ groups }) => groups).flatMap((group) => group.questions);
