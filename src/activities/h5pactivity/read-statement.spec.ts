import { readStatement } from './read-statement';

const PART = 'http://h5p.org/x-api/h5p-subContentId';

it('reads a result, and nothing that a content can not know', () => {
  const statement = {
    actor: { name: 'Somebody else' },
    verb: { id: 'http://adlnet.gov/expapi/verbs/answered' },
    object: {
      id: 'https://elsewhere.example',
      definition: {
        extensions: { [PART]: 'task-1' },
        description: { 'en-US': 'Which?' },
        interactionType: 'choice',
        choices: [{ id: '0', description: { 'en-US': 'This' } }, null],
        correctResponsesPattern: ['0', 7],
      },
    },
    context: { contextActivities: { parent: [{}] } },
    result: { score: { raw: 9, max: 3 }, response: '0', completion: true, duration: 'PT1M2.5S' },
  };

  expect(readStatement(statement)).toEqual({
    part: 'task-1',
    description: 'Which?',
    interactiontype: 'choice',
    choices: [
      { id: '0', description: 'This' },
      { id: '', description: '' },
    ],
    targets: [],
    correct: ['0', ''],
    response: '0',
    score: { raw: 3, max: 3 },
    success: undefined,
    completion: true,
    duration: 62.5,
  });
});

it('survives whatever a stranger sends', () => {
  for (const nothing of [undefined, null, 5, 'text', [], {}, { result: 'passed' }]) {
    expect(readStatement(nothing)).toBeUndefined();
  }
  const odd = { result: { score: { raw: -1, max: 'many' }, duration: {} }, object: 5, context: [] };
  expect(readStatement(odd)).toMatchObject({ score: undefined, duration: 0, description: '' });
});
