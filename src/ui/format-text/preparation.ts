let preparation: typeof import('./prepare-content') | undefined;

/**
 * What makes markup ready to be shown. Names and the like, as the first screens show them, do without. Who waits for a text
 * loads it meanwhile; from then on texts come together with what is around them, as even a second `import()` takes longer.
 */
export async function loadPreparation(): Promise<typeof import('./prepare-content')> {
  return (preparation ??= await import('./prepare-content'));
}
