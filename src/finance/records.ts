import type { UserRole } from '../runtime/roles.ts';

/** What the backend says about a company's money. Any field may be missing. Names ending in `_pence` are whole pence. */

export interface KeyFigures {
  active_users?: number | null;
  active_sites?: number | null;
  customers_total?: number | null;
  new_customers_this_month?: number | null;
  revenue_30d_pence?: number;
  profit_30d_pence?: number;
  cash_balance_pence?: number;
  cash_runway_days?: number | null;
  overdue_invoices_total_pence?: number;
}

export interface MonthFigure {
  /** "2026-01" */
  month?: string;
  count?: number | null;
  amount_pence?: number | null;
}

export interface SuggestedAction {
  id?: string;
  title?: string;
  detail?: string;
  priority?: string;
}

export interface OverdueInvoice {
  invoice_number?: string;
  customer_name?: string;
  due_date?: string;
  total_pence?: number;
  days_overdue?: number | null;
}

export interface CategoryTotal {
  category?: string;
  amount_pence?: number;
}

export interface BusinessInsights extends KeyFigures {
  /** False while the company has no insights yet. */
  success?: boolean;
  generated_at?: string;
  metrics?: KeyFigures & { overdue_invoices?: number };
  sources?: { accounting_connected?: boolean; finance_source?: string; cash_source?: string };
  data_health?: string[];
  summary?: { headline?: string; bullets?: string[] };
  actions?: SuggestedAction[];
  series?: Partial<
    Record<
      `new_${'customers' | 'sites'}_by_month` | `${'revenue' | 'expenses' | 'profit'}_by_month_pence`,
      MonthFigure[]
    >
  >;
  overdue_invoices_preview?: OverdueInvoice[];
  top_customers_preview?: { customer_name?: string; total_pence?: number }[];
  breakdown?: { top_expense_categories_30d?: CategoryTotal[]; top_income_categories_30d?: CategoryTotal[] };
}

export interface LedgerEntry {
  entry_date: string | null;
  direction: 'income' | 'expense';
  amount_pence: number;
  category: string;
  description: string;
}

export interface CashSnapshot {
  as_of_date: string | null;
  cash_balance_pence: number;
}

/** "£1,250.50" is 125050. Null for what is no decimal number. */
export function penceFromInputGBP(typed: unknown): number | null {
  const amount = String(typed ?? '')
    .replace('£', '')
    .replaceAll(',', '')
    .trim();
  const pence = Math.round(Number(amount) * 100);
  return /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(amount) && Number.isFinite(pence) ? pence || 0 : null;
}

/** Who may open the payments page. Approving there also takes the permission `qs.view`. */
export const paymentsRoles: readonly UserRole[] = ['subcontractor', 'admin', 'super_admin', 'director'];

export interface ClaimRow {
  id?: number;
  date?: string;
  kind?: string;
  site_name?: string;
  description?: string;
  miles?: number;
  amount_pence?: number;
  status?: string;
}

export interface Remittance {
  rows?: ClaimRow[];
  summary?: { count?: number; total_pence?: number };
}

export interface TripPlace {
  lat: number;
  lng: number;
  accuracy_m: number | null;
}

export interface MileageTrip {
  id: number | string;
  started_at?: string;
  stopped_at?: string;
  purpose?: string;
  trip_kind?: string | null;
  site_id?: string | null;
  notes?: string | null;
  start_location?: TripPlace | null;
  end_location?: TripPlace | null;
  miles_total?: number | null;
  duration_seconds?: number | null;
}

export const mcrSettingLabels = {
  mcr_enabled: 'Enable MCR Generator',
  mcr_current_works_enabled: 'Enable "Current Works" Section',
  mcr_four_week_lookahead_enabled: 'Enable "4-Week Look Ahead"',
  mcr_concerns_enabled: 'Enable "Concerns / Issues"',
  mcr_pull_from_programme: 'Auto-pull from Programme',
  mcr_auto_save_pdf: 'Auto-save PDF to Kestrelbox',
  mcr_auto_create_folders: 'Auto-create monthly folders',
};

export type McrSettings = Record<keyof typeof mcrSettingLabels, boolean>;

export interface McrSections {
  current_works?: { location?: string; works?: string[] }[];
  four_week_lookahead?: { location?: string; tasks?: string[] }[];
  concerns_issues?: { description?: string }[];
}

export interface SupplierInvoice {
  id: number | string;
  supplier?: string;
  total?: number;
  due_date?: string;
  status?: string;
}

type Texts<Name extends string> = Partial<Record<Name, string>>;
type Numbers<Name extends string> = Partial<Record<Name, number | null>>;

/** The replies below `/api/finance/`, by path. Their amounts are pounds; margins and confidences lie between 0 and 1. */
export interface FinanceReplies {
  dashboard: Texts<'company_id'> & Numbers<'cash_balance' | 'monthly_revenue' | 'monthly_expenses' | 'profit_margin'>;
  invoices: { invoices?: SupplierInvoice[] };
  'expenses/summary': Numbers<'total' | 'vat_recoverable'> & { by_category?: Record<string, number> };
  'bank-accounts': {
    accounts?: (Texts<'bank_name' | 'account_name' | 'sort_code' | 'account_number' | 'status'> & Numbers<'balance'>)[];
  };
  'hmrc/tax-obligations': {
    obligations?: (Texts<'type' | 'period' | 'due_date' | 'status'> & Numbers<'amount_due'>)[];
  };
  payroll: Texts<'period'> &
    Numbers<'total_gross' | 'total_net'> & {
      employees?: (Texts<'name' | 'status'> & Numbers<'gross' | 'paye' | 'ni' | 'net'>)[];
    };
  'ai/insights': Texts<'cash_flow_health'> &
    Numbers<'burn_rate' | 'runway_months'> & {
      recommendations?: (Texts<'title' | 'description'> & Numbers<'potential_saving'>)[];
    };
  'ai/reconcile': Numbers<'auto_matched' | 'confidence_score' | 'unmatched_transactions'> & {
    suggestions?: (Texts<'transaction' | 'suggested_match'> & Numbers<'confidence'>)[];
  };
}

/** 0.125 is "12.5%". One that is absent or no number is a dash. */
export const pct = (fraction: unknown, decimals = 1) =>
  Number.isFinite(Number(fraction ?? NaN)) ? `${(Number(fraction) * 100).toFixed(decimals)}%` : '—';
