/** The sites of the sample records. */
export const demoSites = [
  { name: 'Deansgate Basement', lat: 53.4805, lng: -2.2484 },
  { name: 'Trafford Wharf Drainage', lat: 53.4695, lng: -2.2985 },
] as const;
