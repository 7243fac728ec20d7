/*
 * Tests the demo sites over HTTP, the way an app or a browser meets them, and uses the control to
 * read mails, move the clock or cause faults. Sites are told apart by the path after the server's
 * address, and each test takes a path of its own, so that sessions and changes of one don't reach
 * another. One server is shared by all tests but the last, which starts its own to check what
 * happens outside test mode and across a restart.
 */
import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { setTimeout } from 'node:timers/promises';

import { DemoSiteControl } from './control.ts';
import { startDemoSites, type DemoSites } from './server.ts';

/**
 * Set before the first test runs, so it may be read only inside tests and hooks.
 */
let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

// Handing back the result lets the runner wait until the server has stopped.
after(() => sites.stop());

/** Sends a record to the site, and gives the answer or the code of the refusal. */
async function post(site: string, path: string, body: unknown, token?: string) {
  const response = await fetch(`${site}/webservice/${path}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(token && { Authorization: `Bearer ${token}` }),
    },
    body: JSON.stringify(body),
  });
  const result = await response.json();
  // A refusal comes out as a plain string and an answer as an object, so tests can compare either
  // directly. A body with neither comes back whole.
  return result.error?.errorcode ?? result.answer ?? result;
}

/**
 * The sample accounts have their username as password, so mostly the name is enough.
 */
function signIn(site: string, username: string, password = username) {
  return post(site, 'token', { username, password, service: 'tavrek_mobile_app' });
}

test('Only a good token of the same site opens functions', async () => {
  const site = `${sites.current}/tokens`;
  const control = new DemoSiteControl(site);
  const { token, privatetoken } = await signIn(site, 'student');
  const info = await post(site, 'call/core_site_get_info', {}, token);
  assert.equal(info.username, 'student');

  const { token: elsewhere } = await signIn(`${sites.current}/other`, 'student');
  // No token, nonsense, a token of another site, the private token and the file key are all
  // refused alike.
  for (const wrong of [undefined, 'x', elsewhere, privatetoken, info.userprivateaccesskey]) {
    assert.equal(await post(site, 'call/core_site_get_info', {}, wrong), 'sessionended');
  }
  // The end of the sessions counts for single calls and for batches, even an empty one.
  await control.endSessions('student');
  assert.equal(await post(site, 'call/core_site_get_info', {}, token), 'sessionended');
  assert.equal(await post(site, 'batch', { calls: [] }, token), 'sessionended');

  // The first token has already ended, so only a fresh one can show that suspending somebody ends
  // their session too.
  const again = await signIn(site, 'student');
  await control.changePerson('student', { status: 'suspended' });
  assert.equal(await post(site, 'call/core_site_get_info', {}, again.token), 'sessionended');
});

test('People who may not come in are told why', async () => {
  const site = `${sites.current}/people`;
  // The password is right for the last three, so the code tells what is the matter with the
  // account.
  const codes = {
    nobody: 'invalidlogin',
    unconfirmed: 'usernotconfirmed',
    suspended: 'usersuspended',
    newpassword: 'forcepasswordchangenotice',
  };
  for (const [username, code] of Object.entries(codes)) {
    assert.equal(await signIn(site, username), code);
  }
  // With a wrong password, the state of the account isn't given away.
  assert.equal(await signIn(site, 'unconfirmed', 'wrong'), 'invalidlogin');

  // Somebody who hasn't agreed to the policy gets a token and may ask about the site, but not for
  // courses.
  const { token } = await signIn(site, 'newrules');
  assert.equal((await post(site, 'call/core_site_get_info', {}, token)).username, 'newrules');
  assert.equal(await post(site, 'call/core_course_get_user_courses', {}, token), 'policynotagreed');
  assert.equal(await signIn(`${sites.current}/refuses-loginfailed`, 'student'), 'loginfailed');
});

test('People see and change only what they may', async () => {
  const site = `${sites.current}/rights`;
  const { token } = await signIn(site, 'student2');
  // The last two names have no function. 'constructor' is there because plain objects inherit a
  // property of that name, which a careless lookup would find.
  const refusals = [
    ['core_course_get_contents', { courseid: 4 }, 'notenrolled'],
    ['core_course_get_contents', { courseid: 7 }, 'notenrolled'],
    ['core_course_get_module', { cmid: 220 }, 'nopermissions'],
    ['core_course_get_module', { cmid: 230 }, 'nopermissions'],
    ['core_block_get_course_blocks', { courseid: 4 }, 'notenrolled'],
    ['core_course_get_user_navigation_options', { courseids: [2, 4] }, 'notenrolled'],
    ['core_user_get_profile', { userid: 4, courseid: 4 }, 'notenrolled'],
    ['core_user_update_picture', { userid: 4, draftitemid: 1 }, 'nopermissions'],
    ['core_site_get_nothing', {}, 'unknownfunction'],
    ['constructor', {}, 'unknownfunction'],
  ] as const;
  for (const [name, params, code] of refusals) {
    // The name is the message of the assertion, to show which row failed.
    assert.equal(await post(site, `call/${name}`, params, token), code, name);
  }
  // The student gets four sections, the last one listed but closed, while the teacher gets five
  // for the same course.
  const sections = await post(site, 'call/core_course_get_contents', { courseid: 2 }, token);
  assert.deepEqual(
    sections.map((section: { uservisible: boolean }) => section.uservisible),
    [true, true, true, false],
  );
  const control = new DemoSiteControl(site);
  const all = await control.callAs('teacher', 'core_course_get_contents', { courseid: 2 });
  assert.equal(all.length, 5);

  // The same module shows its grade to one person and not to another; `gradeinfo` may be absent
  // altogether.
  const gradedBy = async (name: string) =>
    (await control.callAs(name, 'core_course_get_module', { cmid: 805 })).gradeinfo?.grade;
  assert.deepEqual([await gradedBy('admin'), await gradedBy('special')], [10, undefined]);
});

test('Files open with a token or a file key, whole and in parts', async () => {
  const site = `${sites.current}/files`;
  const control = new DemoSiteControl(site);
  const { token } = await signIn(site, 'student');
  const { userprivateaccesskey: key } = await post(site, 'call/core_site_get_info', {}, token);
  const { contents } = await control.callAs('student', 'core_course_get_module', { cmid: 500 });
  const [{ fileurl, filesize }] = contents!;
  // The key stands in the path, so this address opens without a header.
  const keyed = fileurl.replace('/pluginfile/', `/tokenpluginfile/${key}/`);

  // Neither the bare address nor one with a wrong key opens the file.
  assert.equal((await fetch(fileurl)).status, 403);
  assert.equal((await fetch(keyed.replace(key, 'x'))).status, 403);
  const whole = await fetch(fileurl, { headers: { Authorization: `Bearer ${token}` } });
  const bytes = Buffer.from(await whole.arrayBuffer());
  assert.equal(bytes.length, filesize);

  // Both ends of a range count, so 2-5 is four bytes, which `subarray` writes as 2 to 6. '-4'
  // means the last four, and an end beyond the file is cut off at its last byte, which leaves
  // three.
  for (const [range, expected] of [
    ['bytes=2-5', bytes.subarray(2, 6)],
    ['bytes=-4', bytes.subarray(-4)],
    [`bytes=${filesize - 3}-${filesize + 9}`, bytes.subarray(-3)],
  ] as const) {
    const part = await fetch(keyed, { headers: { Range: range } });
    assert.equal(part.status, 206);
    assert.deepEqual(Buffer.from(await part.arrayBuffer()), expected);
  }
  // Counting starts at 0, so the size itself is the first position after the file.
  const beyond = await fetch(keyed, { headers: { Range: `bytes=${filesize}-` } });
  assert.equal(beyond.status, 416);
});

test('An upload lands in the own draft area only', async () => {
  const site = `${sites.current}/uploads`;
  const upload = async (username: string, itemid: number) => {
    const { token } = await signIn(site, username);
    const body = new FormData();
    body.set('file', new File(['abc'], '../../me.png'));
    // No content type here: `fetch` sets it together with the boundary of the form, which the site
    // needs to read the body.
    const headers = { Authorization: `Bearer ${token}` };
    const address = `${site}/webservice/upload?itemid=${itemid}`;
    return (await fetch(address, { method: 'POST', headers, body })).json();
  };
  // With 0 the site picks an area and gives its number in the answer.
  const { answer } = await upload('student', 0);
  // The number of the area can't be foreseen, so it is set to 0 before comparing. The folders in
  // the sent name must be gone.
  assert.deepEqual({ ...answer, itemid: 0 }, { itemid: 0, filename: 'me.png', filesize: 3 });
  // The area belongs to the first student, so another one can't add to it.
  assert.equal((await upload('student2', answer.itemid)).error.errorcode, 'invalidparameter');

  const control = new DemoSiteControl(site);
  const params = { userid: 4, draftitemid: answer.itemid };
  const picture = await control.callAs('student', 'core_user_update_picture', params);
  assert.match(picture.profileimageurl, /me\.png$/);
});

test('The browser signs in for the app, and the app for the browser', async () => {
  const site = `${sites.current}/browser`;
  // Redirects aren't followed, because the tests read `Location` and `Set-Cookie` from the
  // redirect itself.
  const open = (path: string, options: RequestInit = {}) =>
    fetch(site + path, { redirect: 'manual', ...options });
  const login = await open('/login/index.php', {
    method: 'POST',
    body: new URLSearchParams({ username: 'student', password: 'student' }),
  });
  // Only the name and value of the cookie go back, without its attributes.
  const headers = { Cookie: login.headers.get('Set-Cookie')!.split(';')[0] };
  const launch = '/admin/tool/mobile/launch.php?service=tavrek_mobile_app&passport=7.25&urlscheme=';

  // Without the cookie, the launch leads to the login page first.
  assert.match((await open(`${launch}tavrekmobile`)).headers.get('Location')!, /login\/index\.php/);
  // Being signed in isn't enough: tokens go only to a scheme that the site accepts.
  for (const scheme of ['https', 'javascript', 'otherapp']) {
    assert.equal((await open(launch + scheme, { headers })).status, 403);
  }
  const page = await (await open(`${launch}tavrekmobile`, { headers })).text();
  // In base64 come three parts, joined by ':::': a signature, the token and the private token. The
  // signature is the MD5 of the site's address directly followed by the passport, so the app can
  // tell that the answer belongs to its own launch.
  const answer = atob(page.match(/tavrekmobile:\/\/token=([\w+/=]+)/)![1]).split(':::');
  assert.equal(answer[0], createHash('md5').update(`${site}7.25`).digest('hex'));

  const [, token, privatetoken] = answer;
  const key = () => post(site, 'call/tool_mobile_create_login_key', { privatetoken }, token);
  const { loginurl } = await key();
  // `open` puts the site in front again, so it is cut off here. The login address already has a
  // query, hence the '&'.
  const inside = `${loginurl.slice(site.length)}&urltogo=${encodeURIComponent(`${site}/my/`)}`;
  // The first visit signs the browser in. The second brings no cookie, as the key is used up.
  const first = await open(inside);
  assert.equal(first.headers.get('Location'), `${site}/my/`);
  assert.ok(first.headers.get('Set-Cookie'));
  assert.equal((await open(inside)).headers.get('Set-Cookie'), null);

  // Another host, a host that merely begins with the site's address, and an address without a
  // scheme: all must end at the site's own start page. Each round needs a new key, since a key
  // works once.
  for (const elsewhere of ['https://evil.example/', `${site}.evil.example/`, '//evil.example']) {
    const path = (await key()).loginurl.slice(site.length);
    const response = await open(`${path}&urltogo=${encodeURIComponent(elsewhere)}`);
    assert.equal(response.headers.get('Location'), `${site}/`);
  }
});

test('No address of the web brings the app more than a key, which works once and for its launch', async () => {
  const site = `${sites.current}/launch`;
  const control = new DemoSiteControl(site);
  // With this address set, the launch page leads to `open.html` of the web app, with the answer
  // behind the '#'.
  await control.configure({ appUrl: 'https://app.example/' });
  const login = await fetch(`${site}/login/index.php`, {
    method: 'POST',
    body: new URLSearchParams({ username: 'student', password: 'student' }),
    redirect: 'manual',
  });
  const headers = { Cookie: login.headers.get('Set-Cookie')!.split(';')[0] };
  const launch = async () => {
    const query = 'service=tavrek_mobile_app&passport=7.25&urlscheme=tavrekmobile';
    const page = await fetch(`${site}/admin/tool/mobile/launch.php?${query}`, { headers });
    const answer = (await page.text()).match(/open\.html#tavrekmobile:\/\/token=([\w+/=]+)/)![1];
    // The signature is dropped, so what remains is what the web app would receive.
    return atob(answer).split(':::').slice(1);
  };
  const fetchTokens = (loginkey: string, passport = '7.25') =>
    post(site, 'call/tool_mobile_get_tokens_for_launch', { loginkey, passport });

  // A single part is left, the key, and it is no good as a token.
  const [key, ...others] = await launch();
  assert.deepEqual(others, []);
  assert.equal(await post(site, 'call/core_site_get_info', {}, key), 'sessionended');
  // The key is exchanged for tokens once; the second try is refused.
  const { token } = await fetchTokens(key);
  assert.equal((await post(site, 'call/core_site_get_info', {}, token)).username, 'student');
  assert.equal(await fetchTokens(key), 'invalidkey');

  // A try with the wrong passport uses the key up, so the right passport fails after it as well.
  const [foreign] = await launch();
  assert.equal(await fetchTokens(foreign, '7.26'), 'invalidkey');
  assert.equal(await fetchTokens(foreign), 'invalidkey');
  // This key was never tried, so only the moved clock can be why it is refused.
  const [late] = await launch();
  await control.moveClock(600);
  assert.equal(await fetchTokens(late), 'invalidkey');
});

test('Accounts begin, and passwords are renewed, by the links in e-mails', async () => {
  const site = `${sites.current}/accounts`;
  const control = new DemoSiteControl(site);
  const person = { username: 'putri', email: 'putri@rumah.example', password: 'rahasia-1' };
  const signUp = (change: object) =>
    post(site, 'call/auth_email_signup_user', {
      ...person,
      firstname: 'Putri',
      lastname: 'Ayu',
      ...change,
    });
  // All that is wrong is reported together, not just the first thing.
  const taken = await signUp({ username: 'student', email: 'x', password: 'short' });
  assert.deepEqual(
    taken.warnings.map((warning: { item: string }) => warning.item),
    ['username', 'password', 'email'],
  );
  assert.deepEqual(await signUp({}), { success: true });
  // The password is right, but the account opens only once the link in the mail has been visited.
  assert.equal(await signIn(site, 'putri', 'rahasia-1'), 'usernotconfirmed');
  await fetch((await control.mails())[0].link);
  const { token } = await signIn(site, 'putri', 'rahasia-1');

  const reset = (params: object) => post(site, 'call/core_auth_request_password_reset', params);
  // The same answer for an unknown and a known username, so that it doesn't show who has an
  // account.
  assert.deepEqual(await reset({ username: 'nobody' }), await reset({ username: 'putri' }));
  assert.equal((await reset({ username: 'nomail' })).status, 'emailpasswordconfirmnoemail');
  // Mails come oldest first: the one of the sign-up, then the one of the reset. The other two
  // requests sent none.
  const [, { link }, ...others] = await control.mails();
  assert.equal(others.length, 0);
  const body = new URLSearchParams({ newpassword: 'rahasia-2' });
  assert.equal((await fetch(link, { method: 'POST', body })).status, 200);
  // A link renews a password once; after that its page is gone.
  assert.equal((await fetch(link, { method: 'POST', body })).status, 404);
  assert.equal(await signIn(site, 'putri', 'rahasia-1'), 'invalidlogin');
  assert.ok((await signIn(site, 'putri', 'rahasia-2')).token);
  // This token was given out before the reset, which ends older sessions.
  assert.equal(await post(site, 'call/core_site_get_info', {}, token), 'sessionended');
});

test('A write with a key is done once, and not at all after somebody was told that it wasn’t', async () => {
  const site = `${sites.current}/writes`;
  const control = new DemoSiteControl(site);
  const { token } = await signIn(site, 'student');
  // Calls `fetch` itself, because `post` can't send the header with the key.
  const newArea = async (key: string) => {
    const response = await fetch(`${site}/webservice/call/core_files_get_unused_draft_itemid`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Write-Key': key },
    });
    const { answer, error } = await response.json();
    return answer?.itemid ?? error.errorcode;
  };
  const outcome = (key: string, by = token) =>
    post(site, 'call/core_site_get_write_outcome', { key }, by);

  // The area is made but the answer gets lost. Asking for the outcome brings that answer back, and
  // repeating the key gives the same area, while key 'b' gets a new one.
  await control.drop('core_files_get_unused_draft_itemid', { afterWork: true });
  await assert.rejects(newArea('a'));
  const { answer } = await outcome('a');
  assert.equal(await newArea('a'), answer.itemid);
  assert.notEqual(await newArea('b'), answer.itemid);

  // A refusal isn't kept under the key, so the same key succeeds on the next try.
  await control.fail('core_files_get_unused_draft_itemid', 'nopermissions');
  assert.equal(await newArea('c'), 'nopermissions');
  assert.equal(typeof (await newArea('c')), 'number');

  // The question about 'd' overtakes the delayed write. Once it has been answered with "not done",
  // the write must not happen any more, so it is refused when its turn comes.
  const late = control
    .delay('core_files_get_unused_draft_itemid', 100)
    .then(() => Promise.all([newArea('d'), outcome('d')]));
  assert.deepEqual(await late, ['writewithdrawn', { done: false }]);
  // Key 'a' was used by the first student; for anybody else it counts as unused.
  const other = await signIn(site, 'student2');
  assert.deepEqual(await outcome('a', other.token), { done: false });
});

test('Faults meet the calls that they were made for', async () => {
  const site = `${sites.current}/faults`;
  const control = new DemoSiteControl(site);
  const { token } = await signIn(site, 'student');
  const favourite = (value: boolean) => {
    const params = { courseid: 3, favourite: value };
    return post(site, 'call/core_course_set_favourite', params, token);
  };
  // Reads the state through another function, which the faults set here don't touch.
  const isFavourite = async () => {
    const courses = await control.callAs('student', 'core_course_get_user_courses', {});
    return courses.find(({ id }) => id === 3)!.isfavourite;
  };

  // Lost before the work, the call changes nothing; lost after it, the change stays, though the
  // caller sees the same failure both times.
  await control.drop('core_course_set_favourite');
  await assert.rejects(favourite(true));
  assert.equal(await isFavourite(), false);
  await control.drop('core_course_set_favourite', { afterWork: true });
  await assert.rejects(favourite(true));
  assert.equal(await isFavourite(), true);

  // A fault is used up by one call, so the second try goes through.
  await control.fail('core_course_set_favourite', 'nopermissions');
  assert.equal(await favourite(false), 'nopermissions');
  assert.deepEqual(await favourite(false), { status: true });
  // Two lost, one refused and one done: failed calls are recorded too.
  assert.equal((await control.calls('core_course_set_favourite')).length, 4);

  // A reset makes the site reachable again, but also forgets its sessions, so the old token no
  // longer works.
  await control.setUnreachable(true);
  await assert.rejects(favourite(true));
  await control.reset();
  assert.equal(await favourite(true), 'sessionended');
});

test('Without test mode nobody controls a site, and what it knows can be kept', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'demo-site-'));
  const keep = join(folder, 'state');
  const first = await startDemoSites({ keep });
  // The second start takes the same port, so that `site` still leads to it.
  const port = Number(new URL(first.current).port);
  const site = `${first.current}/kept`;
  await assert.rejects(new DemoSiteControl(site).reset());
  const { token } = await signIn(site, 'student');
  await first.stop();
  // Until `fetch` has noticed it, it would go on with the old connection.
  await setTimeout(100);

  // The token was given out before the restart, so it works only if sessions were kept.
  const second = await startDemoSites({ keep, port });
  assert.equal((await post(site, 'call/core_site_get_info', {}, token)).username, 'student');
  await second.stop();
  await rm(folder, { recursive: true });
});
