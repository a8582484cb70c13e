// What a deployment chooses. The values below are for development; a build overrides any of them
// with an environment variable of the given name.
const environment: Record<string, string | undefined> = import.meta.env ?? {}

const setting = (name: string, development: string): string => environment[name] || development

export const buildSettings = {
  packageIds: {
    main: setting('VITE_PACKAGE_MARVEX', 'app.marvex'),
    mainBeta: setting('VITE_PACKAGE_MARVEX_BETA', 'app.marvex.beta'),
    partnerAndroid: setting('VITE_PACKAGE_BROLVIK_ANDROID', 'app.brolvik.tarnello'),
    partnerIos: setting('VITE_PACKAGE_BROLVIK_IOS', 'app.brolvik.tarnello.ios'),
  },
  supportEmail: {
    main: setting('VITE_SUPPORT_EMAIL', 'support@marvex.example'),
    partner: setting('VITE_SUPPORT_EMAIL_PARTNER', 'support@brolvik.example'),
  },
  /** Shown on the about screen of the main edition. Numbers begin with the code of their country. */
  contact: {
    /** What a tap opens. What is read there is the text `AboutUs.WEBSITE` of each language. */
    website: setting('VITE_WEBSITE', 'https://www.qorvell.example'),
    privacyPolicy: setting('VITE_PRIVACY_POLICY', 'https://www.qorvell.example/privacy'),
    productPage: setting('VITE_PRODUCT_PAGE', 'https://www.qorvell.example/noxel'),
    customerCare: setting('VITE_CUSTOMER_CARE', 'https://www.qorvell.example/support'),
    phoneUsa: setting('VITE_PHONE_USA', '+1 (202) 555-0143'),
    phoneSingapore: setting('VITE_PHONE_SINGAPORE', '+65 0000 0143'),
    fax: setting('VITE_FAX', '+1 (202) 555-0199'),
    officeRegions: setting('VITE_OFFICE_REGIONS', 'USA, Singapore'),
  },
  /** The same of the partner edition. */
  partnerContact: {
    address: setting('VITE_PARTNER_ADDRESS', '1 Example Street, Berlin, Germany'),
    /** Without "https://". */
    website: setting('VITE_PARTNER_WEBSITE', 'www.brolvik.example'),
    phone: setting('VITE_PARTNER_PHONE', '+49 30 23125 143'),
  },
  /** Without the id that a provider has given to the app, nobody can sign in there. */
  googleWebClientId: {
    main: setting('VITE_GOOGLE_CLIENT_ID', ''),
    partner: setting('VITE_GOOGLE_CLIENT_ID_PARTNER', ''),
  },
  microsoftClientId: setting('VITE_MICROSOFT_CLIENT_ID', ''),
  /** The servers of the cloud drives. */
  cloud: {
    googleDrive: setting('VITE_GOOGLE_DRIVE', 'https://www.googleapis.com'),
    googleTokens: setting('VITE_GOOGLE_TOKENS', 'https://oauth2.googleapis.com'),
    googleSignIn: setting('VITE_GOOGLE_SIGN_IN', 'https://accounts.google.com'),
    microsoftGraph: setting('VITE_MICROSOFT_GRAPH', 'https://graph.microsoft.com'),
    microsoftSignIn: setting('VITE_MICROSOFT_SIGN_IN', 'https://login.microsoftonline.com'),
  },
  /** The service with which the owners of organisations register. Empty: there is none. */
  organizationService: setting('VITE_ORGANIZATION_SERVICE', ''),
  /** What the maker's bench asks: which tests new testers have to pass, and what became of them. */
  cloudFunctions: setting('VITE_CLOUD_FUNCTIONS', 'https://cloud.marvex.example'),
  /** The Firebase project whose Firestore has the texts of certificates and the calibrations of testers. */
  cloudProject: {
    id: setting('VITE_CLOUD_PROJECT', ''),
    apiKey: setting('VITE_CLOUD_KEY', ''),
    /** Host and port of an emulator that stands for it. */
    emulator: setting('VITE_CLOUD_EMULATOR', ''),
  },
  qualityManagerName: setting('VITE_QUALITY_MANAGER', 'Quality Manager'),
  /** Where end-face probes have their video: what follows their address, with a port if need be. */
  probeVideoPath: setting('VITE_PROBE_VIDEO_PATH', '/stream'),
  isMPOFeatureEnabled: setting('VITE_MPO_FEATURE', 'false') === 'true',

  /** 16 characters. Result files are accepted only by builds with the same key. */
  resultChecksumKey: setting('VITE_RESULT_CHECKSUM_KEY', 'marvex-dev-check'),
  /** 16 characters. */
  sharedFolderKey: setting('VITE_SHARED_FOLDER_KEY', 'marvex-dev-share'),
  /** 32 characters. */
  accessKeyLayerKey: setting('VITE_ACCESS_KEY_LAYER_KEY', 'marvex-development-layer-key-032'),
  /** 8 bytes in hexadecimal: the key with which copper testers scramble their unique id. */
  copperDeviceIdKey: setting('VITE_COPPER_DEVICE_ID_KEY', 'de7e10b0c0ffee01'),
  /** Enciphered fallback service accounts, separated by blanks; a deployment supplies them. */
  defaultServiceAccounts: setting('VITE_DEFAULT_SERVICE_ACCOUNTS', '').split(/\s+/).filter(Boolean),

  accessCodes: {
    factoryMenu: setting('VITE_CODE_FACTORY_MENU', '6284'),
    configureDevice: setting('VITE_CODE_CONFIGURE_DEVICE', '8362'),
    preProductionCsv: setting('VITE_CODE_PRE_PRODUCTION_CSV', '3619'),
    calibration: setting('VITE_CODE_CALIBRATION', '2958'),
  },
}
