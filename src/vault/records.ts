export interface VaultFile {
  id: number;
  filename: string;
  sizeBytes: number;
  folderPath: string;
  isoCategory: string | null;
  docType: string | null;
  status: string;
  updatedAt: string;
  isDeleted: boolean;
}

export interface VaultUploadRequest {
  companyId: string;
  siteId: string | null;
  jobId: string | null;
  folderPath: string;
  filename: string;
  mimeType: string;
  module: string;
  isoCategory: string | null;
  docType: string | null;
  status: string;
}

export const isoCategories = {
  '': '(auto from folder)',
  ISO_45001: 'ISO_45001 (H&S)',
  ISO_9001: 'ISO_9001 (Quality)',
  ISO_14001: 'ISO_14001 (Environment)',
  COMMERCIAL: 'Commercial',
  ADMIN: 'Administration',
  FINAL: 'Final Docs',
};

export const docTypes = {
  '': '(optional)',
  RAMS: 'RAMS',
  TOOLBOX_TALK: 'Toolbox Talk',
  SAFETY_BRIEFING: 'Safety Briefing',
  NEAR_MISS: 'Near Miss',
  INCIDENT: 'Incident',
  PERMIT: 'Permit',
  DRAWING: 'Drawing',
  ITP: 'ITP',
  NCR: 'NCR',
  PHOTO: 'Photo',
  PLANT: 'Plant',
  TOOLS: 'Tools',
  MATERIALS: 'Materials',
  QA: 'QA / Inspection',
};

export const fileStatuses = ['Draft', 'Issued', 'Signed', 'Archived'];

export const previewOf = (filename: string) =>
  /\.pdf$/i.test(filename) ? 'frame' : /\.(png|jpe?g|webp|gif)$/i.test(filename) ? 'image' : undefined;
