/*
 * Tells the app about the site and the person who uses it, before and after signing in. The public
 * answer needs nobody signed in and is built from the settings; the others also use the person of
 * the call. Parts that belong to other features, such as the quota, policies and tracker, are
 * imported from them, so that the app is told the same values that those features use.
 */
import { fileKey } from '../core/files.ts';
import { fullName } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse } from '../core/refusal.ts';
import { findSecret, issueSecret } from '../core/secrets.ts';
import { offeredFunctions } from '../core/services.ts';
import { outcomeOf } from '../core/writes.ts';
import { uploadLimit } from '../core/drafts.ts';
import { siteHomeId } from '../courses/data.ts';
import { policyConfig } from '../policies/documents.ts';
import { trackerConfig } from '../tracker/index.ts';
import { quota } from '../private-files/seed.ts';
import { feature } from '../feature.ts';

export default feature({
  name: 'site',
  seed: () => ({}),
  unconditional: ['core_site_get_info', 'core_site_get_config', 'tool_mobile_create_login_key'],

  openFunctions: {
    // The public settings of the site come last, so a preset can replace any value above them.
    tool_mobile_get_public_config: (_, { site, say }) => ({
      wwwroot: site.url,
      httpswwwroot: site.url,
      sitename: say(site.settings.name),
      typeoflogin: 1,
      launchurl: `${site.url}/admin/tool/mobile/launch.php`,
      authinstructions: '',
      registerauth: 'email',
      showloginform: 1,
      country: 'ID',
      agedigitalconsentverification: false,
      supportname: 'Ratna Wulandari',
      supportemail: 'bantuan@sma-nusantara.example',
      logourl: `${site.url}/pluginfile/1/core_admin/logo/0/logo.svg`,
      compactlogourl: `${site.url}/pluginfile/1/core_admin/logo/0/compact.svg`,
      tool_mobile_qrcodetype: 2,
      tool_mobile_disabledfeatures: site.settings.config.tool_mobile_disabledfeatures,
      ...site.settings.publicConfig,
    }),
  },

  functions: {
    // 'student3' is the one person who can't manage files of their own, which lets the app be
    // tried without that right.
    core_site_get_info: (_, { site, user, say, language }) => ({
      sitename: say(site.settings.name),
      siteurl: site.url,
      release: site.settings.release,
      theme: site.settings.theme,
      sitehomeid: siteHomeId,
      userid: user.id,
      username: user.username,
      fullname: fullName(user),
      firstname: user.firstname,
      lastname: user.lastname,
      userpictureurl: pictureUrl(site, user),
      lang: language,
      userissiteadmin: !!user.admin,
      userquota: quota,
      usermaxuploadfilesize: uploadLimit,
      usercanmanageownfiles: user.username !== 'student3',
      downloadfiles: true,
      uploadfiles: true,
      userprivateaccesskey: fileKey(site, user),
      functions: offeredFunctions(site),
      advancedfeatures: ['messaging', 'blog'],
    }),

    // Later parts win where names are the same: policies over the site's settings, and those over
    // the tracker.
    core_site_get_config: (_, { site, user }) => ({
      ...trackerConfig(site),
      ...site.settings.config,
      ...policyConfig(site, user),
    }),

    core_site_get_time: (_, { now }) => ({ timenow: now }),

    core_site_get_write_outcome: ({ key }, { site, user }) => outcomeOf(site, user, key),

    tool_mobile_create_login_key: ({ privatetoken }, { site, user, now }) => {
      // The private token has to belong to the caller. An unknown one gives undefined, which
      // equals no id, so it's refused as well. It's only looked up and can be used again.
      if (findSecret(site, 'private', privatetoken)?.userid !== user.id) {
        refuse('nopermissions');
      }
      // One minute: with now at 1000 the key ends at 1060. The page '/login/key.php' uses it up.
      const expires = now + 60;
      const key = issueSecret(site, { kind: 'login', userid: user.id, expires });
      return { loginurl: `${site.url}/login/key.php?key=${key}`, expires };
    },
  },

  files: {
    // Any path other than 'compact.svg' gets the wide logo.
    core_admin: ({ path }) => ({ filename: path, content: logo(path === 'compact.svg') }),
  },
});

/**
 * The compact logo is the 64 by 64 mark alone. The wide one adds the name, which starts at 76 and
 * is fitted to 194, so it ends at 270, just inside the width of 272 whatever font is used.
 */
function logo(compact: boolean): string {
  const name =
    '<text x="76" y="42" font-family="system-ui, sans-serif" font-size="26" font-weight="600" textLength="194" lengthAdjust="spacingAndGlyphs" fill="#0b6b5d">SMA Nusantara</text>';
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${compact ? 64 : 272} 64">
  <rect width="64" height="64" rx="14" fill="#0b6b5d"/>
  <path d="M12 44c7-6 13-6 20 0s13 6 20 0M12 35c7-6 13-6 20 0s13 6 20 0" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round"/>
  <circle cx="32" cy="18" r="7" fill="#f4b740"/>
  ${compact ? '' : name}
</svg>`;
}
