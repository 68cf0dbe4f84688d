/** The sites of the sample records. */
export const demoSites = [
  { name: 'Sample Site A', lat: 53.4805, lng: -2.2484 },
  { name: 'Sample Site B', lat: 53.4695, lng: -2.2985 },
] as const;
