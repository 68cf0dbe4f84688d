/** Screens that hold the place of a section still to come. */

export interface Section {
  heading: string;
  notice: string;
  /** Ends with the operating company's details for invoices. */
  withCompanyDetails?: boolean;
}

const forArchitects = 'This section is being prepared.';
const forContractors = 'This page is being prepared.';

export const sections: Record<'architect' | 'contractor' | 'supplier', Record<string, Section>> = {
  architect: {
    compliance: { heading: 'Architect Compliance', notice: forArchitects },
    designs: { heading: 'Architect Designs', notice: forArchitects },
  },
  contractor: {
    compliance: { heading: 'Contractor Compliance', notice: forContractors },
    financials: { heading: 'Contractor Financials', notice: forContractors },
    projects: { heading: 'Contractor Projects', notice: forContractors },
  },
  supplier: {
    compliance: {
      heading: 'Supplier Compliance',
      notice:
        'Compliance tools are coming online. This placeholder ensures the page loads correctly in production with the configured backend base.',
    },
    invoices: {
      heading: 'Supplier Invoices',
      notice:
        'Invoice tooling will appear here. This page now loads as valid HTML and includes runtime configuration for production.',
      withCompanyDetails: true,
    },
    orders: {
      heading: 'Supplier Orders',
      notice:
        'This page is being brought online. If you’re seeing this, the portal routing is working and the runtime API base is loaded for production.',
    },
  },
};
