/*
 * Beside a forum, the site's course page has a link that counts the unread posts: "3 unread posts".
 */

const NUMBER = /(?<=>)\d+(?=[^<\d])/;

export const unreadIn = (afterlink: string): number => Number(NUMBER.exec(afterlink)?.[0] ?? 0);

/** The link with so many more, or fewer. Without unread posts there is none. */
export function withUnread(afterlink: string, more: number): string {
  const unread = unreadIn(afterlink) + more;

  return unread > 0 ? afterlink.replace(NUMBER, String(unread)) : '';
}
