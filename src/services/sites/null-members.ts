import { isObject } from '@/services/util/object';
import { TELLING_NULLS } from './protocol.contract';

/** Takes out the members that a server has sent as null since there is nothing to tell. Changes the answer itself. */
export function withoutNulls<Answer>(answer: Answer): Answer {
  if (Array.isArray(answer)) {
    answer.forEach(withoutNulls);
  } else if (isObject(answer)) {
    for (const name of Object.keys(answer)) {
      if (answer[name] !== null) {
        withoutNulls(answer[name]);
      } else if (!TELLING_NULLS.has(name)) {
        delete answer[name];
      }
    }
  }

  return answer;
}
