/** Where to go once somebody is signed in. */
export interface CoreRedirectData {
  redirectPath?: string;
  redirectOptions?: {
    params?: Record<string, unknown>;
    /** False opens the page in the main-menu tab that owns it. */
    preferCurrentTab?: boolean;
  };
  urlToOpen?: string;
}
