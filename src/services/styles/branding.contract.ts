export type CoreBrandingColor =
  | 'primary'
  | 'text'
  | 'headertoolbarbackground'
  | 'headertoolbartext'
  | 'bottomtabsbackground'
  | 'bottomtabsactivetext'
  | 'bottomtabsinactivetext';

/** How a site wants the app to look while it is used. */
export interface CoreSiteBranding {
  brandingColors?: Partial<Record<CoreBrandingColor, string>>;
  /** A style sheet. */
  customCSS?: string;
}
