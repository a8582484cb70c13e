/**
 * With these the app finds the fake cloud of a test file: its browser knows where that has its server. The
 * tests have them too, so that both agree on the addresses.
 */
export const cloudSettings = {
  VITE_GOOGLE_DRIVE: 'http://drive.google.test',
  VITE_GOOGLE_TOKENS: 'http://tokens.google.test',
  VITE_GOOGLE_SIGN_IN: 'http://accounts.google.test',
  VITE_GOOGLE_CLIENT_ID: 'marvex-at-google',
  VITE_MICROSOFT_GRAPH: 'http://graph.microsoft.test',
  VITE_MICROSOFT_SIGN_IN: 'http://login.microsoft.test',
  VITE_MICROSOFT_CLIENT_ID: 'marvex-at-microsoft',
  VITE_ORGANIZATION_SERVICE: 'http://organisations.test',
}
