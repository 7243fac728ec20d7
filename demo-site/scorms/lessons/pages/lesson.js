// One part of the lesson. Where somebody is, their points and the time they took are kept by whoever shows the package.
const { scorm } = exports;
scorm.isDebugActive = false;
const language = navigator.language.startsWith('id') ? 'id' : 'en';
const say = (text) => (typeof text === 'string' ? text : text[language]);
const words = {
  next: { en: 'Next', id: 'Lanjut' },
  right: { en: 'Right!', id: 'Benar!' },
  wrong: { en: 'Not quite. Have another look at it later.', id: 'Belum tepat. Lihat lagi nanti.' },
  end: { en: 'That was this part.', id: 'Bagian ini selesai.' },
  on: { en: 'Finish this part', id: 'Selesaikan bagian ini' },
  greeting: { en: 'Hello, ', id: 'Halo, ' },
};

/**
 * Counts from 1, and a missing 'no' means the first part: ?no=2 leads to parts[1].
 */
const number = Number(new URLSearchParams(location.search).get('no') ?? 1);
const part = window.LESSON.parts[number - 1];
const started = Date.now();
const main = document.querySelector('main');
let hasEnded = false;

scorm.initialize();
/**
 * Runs on past the steps: with two steps and a question, 0 and 1 are steps, 2 is the question and
 * 3 the closing page. An empty or non-numeric stored location becomes 0.
 */
let place = Number(scorm.get('cmi.core.lesson_location')) || 0;
show();
// Leaving the page can fire both events, and the closing button calls end too; hasEnded lets only
// the first call terminate the session.
window.onbeforeunload = end;
window.onunload = end;

function show() {
  document.documentElement.lang = language;
  const step = part.steps[place];
  document.querySelector('#picture').innerHTML = drawRiver(step?.water ?? '#4f93a8');
  main.replaceChildren();
  if (step) {
    add('p', 'count', `${place + 1} / ${part.steps.length + (part.question ? 1 : 0)}`);
    add('h1', '', say(step.title));
    add('p', '', say(step.text));
    addButton(say(words.next), () => goTo(place + 1));
  } else if (part.question && place === part.steps.length) {
    ask(part.question);
  } else {
    add('h1', '', say(words.end));
    add('p', '', say(words.greeting) + scorm.get('cmi.core.student_name'));
    addButton(say(words.on), () => {
      // Has to come before end(), which terminates the session in which this value is set.
      scorm.set('nav.event', 'continue');
      end();
    });
  }
}

function ask({ text, options }) {
  add('h1', '', say(text));
  // The right one stands at another place in each part.
  const shown = options.map((_, index) => (index + number) % options.length);
  // The order is rotated by the part's number: with three options, part 1 shows 1, 2, 0 and part 2
  // shows 2, 0, 1. The index still points into options, so 0 is the right answer wherever it
  // stands.
  for (const index of shown) {
    addButton(say(options[index]), () => {
      const isRight = index === 0;
      scorm.set('cmi.core.score.min', '0');
      scorm.set('cmi.core.score.max', '100');
      scorm.set('cmi.core.score.raw', isRight ? '100' : '40');
      scorm.set('cmi.interactions.0.id', `question-${number}`);
      scorm.set('cmi.interactions.0.type', 'choice');
      scorm.set('cmi.interactions.0.result', isRight ? 'correct' : 'wrong');
      // A wrong answer completes the part too; only the score and the result tell the difference.
      scorm.status('completed');
      goTo(place + 1);
      // Comes after goTo, because show empties main and would take the message away with it.
      main.prepend(say(isRight ? words.right : words.wrong));
    });
  }
}

function goTo(next) {
  place = next;
  scorm.set('cmi.core.lesson_location', String(place));
  // Where there is a question, answering it in ask sets this status instead.
  if (!part.question && place >= part.steps.length) {
    scorm.status('completed');
  }
  if (window.LESSON.memory) {
    // 'air ' has four characters, so a memory of 20,000 repeats it 5,000 times.
    scorm.set('cmi.suspend_data', 'air '.repeat(window.LESSON.memory / 4));
  }
  noteTime();
  scorm.commit();
  show();
}

function end() {
  if (!hasEnded) {
    hasEnded = true;
    noteTime();
    scorm.terminate();
  }
}

function noteTime() {
  // Rounding to hundredths first keeps the rest below 60: 59.996 seconds become 00:01:00.00, not
  // 00:00:60.00. After 3725.5 seconds the value is 01:02:05.50.
  const seconds = Math.round((Date.now() - started) / 10) / 100;
  const two = (value) => String(Math.floor(value)).padStart(2, '0');
  const rest = (seconds % 60).toFixed(2).padStart(5, '0');
  scorm.set('cmi.core.session_time', `${two(seconds / 3600)}:${two((seconds / 60) % 60)}:${rest}`);
}

function add(name, className, text) {
  const element = document.createElement(name);
  element.className = className;
  element.textContent = text;
  main.append(element);

  return element;
}

function addButton(text, onclick) {
  add('button', '', text).onclick = onclick;
}

function drawRiver(water) {
  return `<svg viewBox="0 0 400 120" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
    <rect width="400" height="120" fill="#dfeee3"/>
    <path d="M0 70 60 25l50 40 60-52 70 55 50-30 110 45v67H0z" fill="#9cc4a4"/>
    <path d="M0 92c60-24 110 12 170 0s90-24 130-6 70 4 100-4v38H0z" fill="${water}"/>
    <path d="M20 106q20-8 40 0t40 0M190 108q20-8 40 0t40 0M300 102q18-7 36 0" fill="none" stroke="#fff" stroke-width="2" opacity=".6"/>
  </svg>`;
}
