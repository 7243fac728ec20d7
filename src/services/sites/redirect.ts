/** Where to go once somebody is signed in. */
export interface CoreRedirectData {
  redirectPath?: string;
  redirectOptions?: { params?: Record<string, unknown> };
  urlToOpen?: string;
}
