/** Whether the policy of this page lets it run texts as code. It does only for a site that has plug-ins. */
export function mayRunScripts(): boolean {
  const policy = document.querySelector<HTMLMetaElement>('[http-equiv="Content-Security-Policy"]');

  return !!policy?.content.includes("'unsafe-eval'");
}
