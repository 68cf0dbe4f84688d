/** Settings whose values in `.env` are the demonstration's. A deployment that shipped one would look whole and not be. */
const mustBeOwn = [
  'PUBLIC_DEFAULT_BACKEND',
  'PUBLIC_BACKEND_HOSTING_SUFFIX',
  'PUBLIC_FRONTEND_HOSTING_SUFFIX',
  'PUBLIC_PRODUCT_DOMAIN',
  'PUBLIC_DIRECTOR_EMAILS',
  'PUBLIC_SIGN_IN_API_KEY',
  'PUBLIC_SIGN_IN_DOMAIN',
  'PUBLIC_SIGN_IN_PROJECT',
  'PUBLIC_SIGN_IN_APP',
  'PUBLIC_SIGN_IN_DIRECTORS_APP',
  'PUBLIC_MAP_ARCGIS',
  'PUBLIC_OPERATING_COMPANY',
  'PUBLIC_OPERATING_COMPANY_NUMBER',
  'PUBLIC_APP_STORE_URL',
  'PUBLIC_PLAY_STORE_URL',
  'PUBLIC_DEMO_SHARE_ADDRESS',
];

type Settings = Record<string, string | undefined>;

/** An empty value is the deployment's own word for "none". */
export const stillDemonstration = (given: Settings, demonstration: Settings) =>
  mustBeOwn.filter((name) => given[name] === undefined || given[name] === demonstration[name]);
