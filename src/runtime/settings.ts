/**
 * Everything that differs from one deployment to the next, in one place.
 * The values are fixed when the screens are built: see `.env`.
 */

/* @__NO_SIDE_EFFECTS__ */
const words = (value: string | undefined) =>
  (value ?? '')
    .split(',')
    .map((word) => word.trim().toLowerCase())
    .filter(Boolean);

const hostedSignIn = {
  apiKey: import.meta.env.PUBLIC_SIGN_IN_API_KEY ?? '',
  authDomain: import.meta.env.PUBLIC_SIGN_IN_DOMAIN ?? '',
  projectId: import.meta.env.PUBLIC_SIGN_IN_PROJECT ?? '',
  storageBucket: import.meta.env.PUBLIC_SIGN_IN_BUCKET ?? '',
  messagingSenderId: import.meta.env.PUBLIC_SIGN_IN_SENDER ?? '',
  appId: import.meta.env.PUBLIC_SIGN_IN_APP ?? '',
  measurementId: import.meta.env.PUBLIC_SIGN_IN_MEASUREMENT ?? '',
};

/** Apart from the rest, for the configuration script of every screen carries these and no others. */
export const hosts = {
  /** Address of the backend for pages that do not come from it, without a slash at the end. */
  defaultBackend: import.meta.env.PUBLIC_DEFAULT_BACKEND ?? '',
  /** Hosts that serve pages and backend together. */
  backendHostingSuffix: import.meta.env.PUBLIC_BACKEND_HOSTING_SUFFIX ?? '',
  /** Hosts that serve pages only. */
  frontendHostingSuffix: import.meta.env.PUBLIC_FRONTEND_HOSTING_SUFFIX ?? '',
  productDomain: import.meta.env.PUBLIC_PRODUCT_DOMAIN ?? '',
  /** The backend of a developer's machine, for the scripts that do not ask the page. */
  localBackend: import.meta.env.PUBLIC_LOCAL_BACKEND || 'http://127.0.0.1:5000',
};

export const settings = {
  /** Origins besides the backend's own that get credentials when somebody types them into a vibration screen. */
  trustedBackends: words(import.meta.env.PUBLIC_TRUSTED_BACKENDS),

  directorEmails: words(import.meta.env.PUBLIC_DIRECTOR_EMAILS),
  tenant: {
    emailDomain: (import.meta.env.PUBLIC_TENANT_EMAIL_DOMAIN ?? '').trim().toLowerCase(),
    companyIds: words(import.meta.env.PUBLIC_TENANT_COMPANY_IDS),
  },

  hostedSignIn: {
    users: hostedSignIn,
    directors: {
      ...hostedSignIn,
      appId: import.meta.env.PUBLIC_SIGN_IN_DIRECTORS_APP ?? hostedSignIn.appId,
      measurementId: import.meta.env.PUBLIC_SIGN_IN_DIRECTORS_MEASUREMENT ?? hostedSignIn.measurementId,
    },
  },

  /** Public map providers, used when the backend's own tiles do not come. `{s}` stands for a subdomain. */
  mapHosts: {
    voyager: import.meta.env.PUBLIC_MAP_VOYAGER ?? '',
    standard: import.meta.env.PUBLIC_MAP_STANDARD ?? '',
    arcgis: import.meta.env.PUBLIC_MAP_ARCGIS ?? '',
    french: import.meta.env.PUBLIC_MAP_FRENCH ?? '',
    german: import.meta.env.PUBLIC_MAP_GERMAN ?? '',
  },

  /** The revision topics' videos as "ppe=address manual=address", and the film behind the test portal. */
  revisionVideos: import.meta.env.PUBLIC_REVISION_VIDEOS ?? '',
  testPortalVideo: import.meta.env.PUBLIC_TEST_PORTAL_VIDEO ?? '',
  weatherUrl: import.meta.env.PUBLIC_WEATHER_URL ?? '',

  /** The cloud bucket that mirrors the drive, as its tips name it. */
  driveBucket: import.meta.env.PUBLIC_DRIVE_BUCKET ?? '',

  /** Where the RAMS demonstration's share links seem to lead. */
  demoShareAddress: import.meta.env.PUBLIC_DEMO_SHARE_ADDRESS ?? '',

  /** Stands in for a picture that nobody has taken. */
  noPhotoPicture: import.meta.env.PUBLIC_NO_PHOTO_PICTURE || '/images/no-photo.svg',

  /** Sign-in without a password on a developer's machine. Production builds leave it out altogether. */
  developmentLogin: import.meta.env.DEV && import.meta.env.PUBLIC_DEVELOPMENT_LOGIN === 'on',
  developmentEmail: import.meta.env.DEV ? (import.meta.env.PUBLIC_DEVELOPMENT_EMAIL ?? 'developer@demo.example') : '',
  developmentIngestKey: import.meta.env.DEV ? (import.meta.env.PUBLIC_DEVELOPMENT_INGEST_KEY ?? '') : '',

  /** The company that runs this deployment, as its invoices must name it. */
  operatingCompany: {
    name: import.meta.env.PUBLIC_OPERATING_COMPANY ?? '',
    number: import.meta.env.PUBLIC_OPERATING_COMPANY_NUMBER ?? '',
  },

  /** The phone app's listings. One that is empty is not offered. */
  phoneApp: {
    apple: import.meta.env.PUBLIC_APP_STORE_URL ?? '',
    google: import.meta.env.PUBLIC_PLAY_STORE_URL ?? '',
  },
  /** Shown on a company's QR poster when the backend gives no invite. */
  fallbackJoinCode: import.meta.env.PUBLIC_FALLBACK_JOIN_CODE ?? '',

  chatUrl: import.meta.env.PUBLIC_CHAT_URL || '/chat-service/chat',
  registrationChatUrl: import.meta.env.PUBLIC_REGISTRATION_CHAT_URL || '/registration-chat-service/chat',
};

export type HostedAuthConfig = typeof hostedSignIn;
