/** One card or certificate. Records come from several systems, which name some things differently. */
export interface TrainingRecord {
  id?: number | string;
  name?: string;
  operative_name?: string;
  operative_id?: number | string;
  op_id?: number | string;
  opId?: number | string;
  awarding_body?: string | null;
  cscs_number?: string | null;
  job_title?: string | null;
  category?: string | null;
  qualifications?: string | null;
  /** The card's own expiry, whatever the card is for. */
  plant_expiry?: string | null;
  manual_handling_expiry?: string | null;
  first_aid_expiry?: string | null;
  expiry?: string | null;
  expires_at?: string | null;
  expiry_date?: string | null;
  doc_type?: string | null;
  record_type?: string | null;
  doc_front_path?: string | null;
  doc_back_path?: string | null;
  /** Pounds. */
  training_cost?: number;
  induction?: string;
  company_name?: string;
  company_id?: number | string;
  subcontractor?: string;
  site_id?: number | string;
  site_name?: string;
}

export interface CscsScanResult {
  name?: string;
  cscs_number?: string;
  occupation?: string;
  awarding_body?: string;
  scheme?: string;
  card_type?: string;
  expiry?: string;
  inferred_expiry?: string;
  qualifications?: unknown;
  uploaded_files?: { field?: string; name?: string }[];
  raw_text?: string;
  sides?: { text?: string }[];
}

export interface SuggestedCorrection {
  name?: string;
  number?: string;
  expiry?: string;
}

export interface ForecastRow {
  year: number;
  month: number;
  total_cost: number;
  num_trainings: number;
}
