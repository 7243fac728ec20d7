import { CoreDb } from '@/services/db/db';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CoreEditorDrafts } from '@/ui/rich-text-editor/drafts';
import { AddonModFeedbackHelper } from '../feedback-helper';
import {
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  type AddonModFeedbackProgress,
  proceed,
} from '../feedback-rules.contract';
import { AddonModFeedbackSync, FEEDBACK_PAGE } from '../feedback-sync';
import { draftPlace, OpenFeedback } from './open-feedback';

const text = (id: number, fields: Partial<AddonModFeedbackItem> = {}): AddonModFeedbackItem => ({
  ...{ id, typ: 'textfield', name: `Question ${id}`, itemnumber: id, required: false },
  ...{ dependitem: 0, dependvalue: '' },
  ...fields,
});
const pageBreak = text(90, { typ: 'pagebreak' });

/** The site's side of a feedback. Any of its answers may get lost. */
class FeedbackSite {
  items = [text(1), pageBreak, text(2, { dependitem: 1, dependvalue: 'yes' }), pageBreak, text(3)];
  response: AddonModFeedbackProgress & { responseid?: string } = { answers: {}, page: 0 };
  completed: AddonModFeedbackAnswers[] = [];
  isRepeatable = true;
  isOpen = true;
  loses = () => false;

  constructor({ sites }: TestAccounts) {
    const completedIds = new Set<string>();
    Object.assign(sites.answers, {
      mod_feedback_get_feedback: () => ({
        ...{ id: 5, coursemodule: 50, course: 2, name: 'Feedback', autonumbering: true },
        ...{ multiplesubmit: this.isRepeatable, itemscount: 3 },
      }),
      mod_feedback_get_feedback_access_information: () => ({
        ...{ isempty: false, isopen: true, isanonymous: true, canviewanalysis: false },
        ...{ cancomplete: true, canedititems: false, canviewreports: false },
        cansubmit: this.isOpen && (this.isRepeatable || !this.completed.length),
      }),
      mod_feedback_get_items: () => ({ items: this.items }),
      mod_feedback_get_unfinished_response: () => this.response,
      mod_feedback_process_page: ({ responseid, ...step }) => {
        if (!this.isOpen || step.answers[3] === 'refused') {
          throw new Refusal('closed');
        }
        if (!completedIds.has(responseid)) {
          this.response = { ...proceed(this.items, this.response, step), responseid };
          if (this.response.completed) {
            completedIds.add(responseid);
            this.completed.push(this.response.answers);
            this.response = { answers: {}, page: 0 };
          }
        }
        if (this.loses()) {
          throw new Error('The answer got lost');
        }
        return { completed: completedIds.has(responseid), jumpto: this.response.page };
      },
    } satisfies typeof sites.answers);
  }
}

describe('OpenFeedback', () => {
  let accounts: TestAccounts;
  let site: FeedbackSite;
  let siteId: string;

  beforeEach(async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    accounts = new TestAccounts();
    site = new FeedbackSite(accounts);
    siteId = await accounts.signIn('https://school.example');
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  const open = async () => {
    const feedback = new OpenFeedback(siteId, 50);
    await feedback.start();
    return feedback;
  };
  /** Answers the questions of the page with the same text. */
  const leave = (feedback: OpenFeedback, value: string, goPrevious = false) => {
    const items = feedback
      .getAsked(feedback.page()!, {})
      .map((item) => AddonModFeedbackHelper.getItemForm(item, false, value)!);

    return feedback.gotoPage(crypto.randomUUID(), items, goPrevious);
  };

  it.each<[string, (at: number) => boolean | void]>([
    ['with a connection', () => {}],
    ['when it comes and goes', (at) => void (accounts.sites.isOffline = at % 2 === 0)],
    ['when it goes for good', (at) => void (accounts.sites.isOffline = at > 0)],
    ['when answers get lost', (at) => void (site.loses = () => at % 2 === 1)],
    [
      'in a browser that is killed without a connection',
      (at) => {
        accounts.sites.isOffline = at > 0;
        return true;
      },
    ],
  ])('arrives once, with all its pages, %s', async (_, before) => {
    let feedback = await open();
    for (const at of [0, 1, 2]) {
      if (before(at)) {
        feedback = await open();
      }
      expect(feedback.page()!.number).toBe(at);
      await leave(feedback, 'yes');
    }
    expect(feedback.phase()).toBe('over');

    accounts.sites.isOffline = false;
    site.loses = () => false;
    await AddonModFeedbackSync.syncActivity(5, siteId, true);
    expect(site.completed).toEqual([{ 1: 'yes', 2: 'yes', 3: 'yes' }]);
    await feedback.lookUp();
    expect(feedback.end()!.isStored).toBe(false);
    // Another response begins.
    expect((await open()).page()).toMatchObject({ number: 0, answers: {} });
  });

  it('says that it was answered while that waits, and asks nobody twice', async () => {
    site.isRepeatable = false;
    const feedback = await open();
    accounts.sites.isOffline = true;
    await leave(feedback, 'no');
    expect(feedback.page()!.number).toBe(2);
    await leave(feedback, 'no');
    expect((await open()).end()).toEqual({ isStored: true });
  });

  it('sends nothing later that only people can answer, and keeps them on its page', async () => {
    site.items.push(text(4, { typ: 'captcha' }));
    const feedback = await open();
    await leave(feedback, 'no');
    accounts.sites.isOffline = true;
    expect(await leave(feedback, '')).toBe(false);
    await expect(leave(feedback, 'proof')).rejects.toThrow();
    expect([feedback.phase(), feedback.page()!.number]).toEqual(['page', 2]);
    expect(await AddonModFeedbackSync.getUnsent(5, siteId)).toEqual([]);

    // Going back proves nothing, so it can wait. Then it goes first.
    await leave(feedback, 'later', true);
    await leave(feedback, 'no');
    await expect(leave(feedback, 'proof')).rejects.toThrow();
    accounts.sites.isOffline = false;
    await leave(feedback, 'proof');
    expect(site.completed).toEqual([{ 1: 'no', 3: 'proof', 4: 'proof' }]);
  });

  it('keeps what the site refuses in the form, and what follows a refused page on the device', async () => {
    const feedback = await open();
    await leave(feedback, 'no');
    await expect(leave(feedback, 'refused')).rejects.toThrow();
    expect(feedback.page()!.number).toBe(2);

    accounts.sites.isOffline = true;
    await leave(feedback, 'refused');
    accounts.sites.isOffline = false;
    await AddonModFeedbackSync.syncActivity(5, siteId, true);
    const [unsent] = await AddonModFeedbackSync.getUnsent(5, siteId);
    expect(unsent.entry.problem).toContain('closed');
    expect(site.completed).toEqual([]);

    // Who gives that up isn't told that it has arrived.
    await AddonModFeedbackSync.discard(5, unsent, siteId);
    await feedback.lookUp();
    expect([feedback.end(), feedback.phase(), feedback.page()?.number]).toEqual([
      undefined,
      'page',
      2,
    ]);
  });

  it('lets people read what they had filled in once nobody can answer any more', async () => {
    const feedback = await open();
    await leave(feedback, 'yes');
    const id = `${FEEDBACK_PAGE.name} new ${draftPlace(5, 1)}`;
    const draft = { input: { given: { 2: 'Half a wo' } } };
    CoreEditorDrafts.save({ siteId, id }, JSON.stringify(draft), '');
    site.isOpen = false;
    await expect(leave(feedback, 'refused')).rejects.toThrow();
    expect([feedback.phase(), feedback.page()]).toMatchObject([
      'preview',
      { isLeftOver: true, answers: { 1: 'yes', 2: 'Half a wo' } },
    ]);
    expect((await open()).page()).toMatchObject({ answers: { 2: 'Half a wo' } });
  });

  it('leaves no answer on the device once the site has them', async () => {
    const secret = 'Nobody knows that it was me';
    const feedback = await open();
    await leave(feedback, secret);
    accounts.sites.isOffline = true;
    await leave(feedback, secret);
    expect(await everythingStored()).toContain(secret);

    accounts.sites.isOffline = false;
    await AddonModFeedbackSync.syncActivity(5, siteId, true);
    expect(site.completed).toHaveLength(1);
    expect(await everythingStored()).not.toContain(secret);
  });

  async function everythingStored(): Promise<string> {
    const db = CoreDb.site(siteId);
    const tables = await db.select<{ name: string }>(
      "select name from sqlite_master where type = 'table'",
    );
    const rows = await Promise.all(tables.map(({ name }) => db.getRecords(name)));

    return JSON.stringify([rows, { ...localStorage }, { ...sessionStorage }]);
  }
});
