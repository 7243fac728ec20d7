/*
 * Handles people's requests about their own data: listing, creating and cancelling them, writing
 * to the data protection officer, and fetching a finished export. All requests are in one list,
 * and the functions reach existing ones only through those of the signed-in person. What somebody
 * may do depends on the username. A request's status is its place in the list of statuses, and
 * only one that is ready has a download.
 */
import type { CoreDataPrivacyRequestRecord } from '../../src/social/privacy/privacy.contract.ts';
import { fileUrl } from '../core/files.ts';
import { fullName, type Person } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import { specialStudent } from '../courses/special-cases.ts';
import { feature, type Call } from '../feature.ts';

interface Request {
  id: number;
  userid: number;
  type: number;
  status: number;
  time: number;
  comments: string;
}

interface Data {
  requests: Request[];
  /** What the data protection officer has got. */
  messages: { userid: number; message: string }[];
}

/** From 0 on. */
const statuses =
  'Pending,Preparing,Awaiting approval,Approved,Processing,Complete,Cancelled,Rejected,Ready,Expired,Deleted'.split(
    ',',
  );
/**
 * The place of Ready in the list above; it has to move along if that list changes.
 */
const ready = 8;

export default feature({
  name: 'privacy',
  // Makes twelve requests, each ten days older than the one before. Status 8, for instance, gets
  // id 9, type 3 and an age of 90 days.
  seed: ({ now }): Data => ({
    // Siti has one in every state, and Hendra one in a state that no app knows.
    requests: [...statuses, 'Lost'].map((_, status) => ({
      id: status + 1,
      userid: status < statuses.length ? 4 : specialStudent.id,
      type: (status % 3) + 1,
      status,
      time: onEarlierDay(now, (status + 1) * 10),
      comments: status % 2 ? '' : 'For my portfolio.',
    })),
    messages: [],
  }),

  functions: {
    core_dataprivacy_get_requests: (_, call) => ({
      access: accessOf(call.user),
      requests: ownRequests(call)
        .sort((a, b) => b.time - a.time)
        .map((request) => recordOf(request, call)),
    }),

    core_dataprivacy_create_request: ({ type, comments }, { user, data, now }) => {
      const access = accessOf(user);
      // Type 1 needs the right to download; every other type is measured by the right to delete.
      if (
        type === 1 ? !access.cancreatedatadownloadrequest : !access.cancreatedatadeletionrequest
      ) {
        refuse('nopermissions');
      }
      // One more than the highest id so far. The 0 makes the first id 1 when the list is empty.
      const id = Math.max(0, ...data.requests.map((request) => request.id)) + 1;
      data.requests.push({ id, userid: user.id, type, status: 0, time: now, comments });
      return { status: true };
    },

    core_dataprivacy_cancel_request: ({ id }, call) => {
      // Looks only among the person's own requests, so the id of somebody else's isn't found.
      const request = requireById(ownRequests(call), id);
      // Only the first three states can be cancelled. From Approved on it is too late, and one
      // that is already cancelled is refused as well.
      if (request.status > 2) {
        refuse('nopermissions');
      }
      // Cancelled. The filtered list holds the same objects as the data, so this changes the
      // stored request.
      request.status = 6;
      return { status: true };
    },

    core_dataprivacy_contact_dpo: ({ message }, { user, data }) => {
      if (!accessOf(user).cancontactdpo) {
        refuse('nopermissions');
      }
      data.messages.push({ userid: user.id, message });
      return { status: true };
    },
  },

  files: {
    dataprivacy: ({ itemid, user }, { data }) => {
      const request = data.requests.find(({ id }) => id === itemid);
      // Asks for the state and the owner again, whatever link led here. Without a signed-in person
      // no request matches.
      return request && request.status === ready && request.userid === user?.id
        ? { filename: 'data.json', content: JSON.stringify({ name: fullName(user) }) }
        : undefined;
    },
  },
});

/**
 * Gives a new array each time, which is why the listing can sort it without touching the stored
 * order.
 */
const ownRequests = ({ data, user }: Call<Data>) =>
  data.requests.filter(({ userid }) => userid === user.id);

/** Each of these people may do something else. */
const accessOf = ({ username }: Person) => ({
  cancontactdpo: username !== 'student3',
  cancreatedatadownloadrequest: !['student2', 'student3'].includes(username),
  cancreatedatadeletionrequest: username !== 'student3',
});

function recordOf(request: Request, { site, user }: Call<Data>): CoreDataPrivacyRequestRecord {
  // The type counts from 1 and the status from 0 in their lists of names. In the comments the &
  // has to be replaced before the <, or the & of a fresh &lt; would be replaced again. The itemid
  // of the link is the request's id, by which the file is found later.
  const { id, type, status, time, comments } = request;
  return {
    id,
    type,
    typename: ['Export', 'Delete', 'Others'][type - 1],
    status,
    statuslabel: statuses[status] ?? 'Lost',
    timecreated: time,
    requestedbyuser: { id: user.id, fullname: fullName(user) },
    messagehtml: comments.replaceAll('&', '&amp;').replaceAll('<', '&lt;'),
    downloadlink:
      status === ready
        ? fileUrl(site, {
            contextid: 1,
            component: 'dataprivacy',
            area: 'export',
            itemid: id,
            path: 'data.json',
          })
        : undefined,
  };
}
