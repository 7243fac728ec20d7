// An interactive content of ours: questions, one after the other. People choose answers, or fill gaps in a text.
// It is a library for the public player, and the site's own page runs it, too.

H5P.Exercise = class extends H5P.EventDispatcher {
  constructor({ title, words, tasks }, contentId, { previousState } = {}) {
    super();
    Object.assign(this, { title, words, tasks, contentId });
    this.begin(previousState);
  }

  begin({ at = 0, answers = [], checked = [] } = {}) {
    Object.assign(this, { at, answers, checked });
    this.taskBegan = this.began = Date.now();
  }

  /** Where somebody has stopped; nothing before they have begun. */
  getCurrentState() {
    const { at, answers, checked } = this;

    return answers.some((answer) => answer?.length) ? { at, answers, checked } : undefined;
  }

  getTitle() {
    return this.title;
  }

  attach(container) {
    // The player has its button for the whole screen in there, too.
    this.element = make('div', { className: 'exercise' });
    container[0].append(this.element);
    this.show();
  }

  show() {
    const { at, tasks, words, answers } = this;
    const isChecked = this.checked.includes(at);
    if (at === tasks.length) {
      this.showEnd();
      return;
    }
    const task = tasks[at];
    answers[at] ??= [];
    this.element.replaceChildren(
      make('p', { className: 'place', textContent: `${at + 1} / ${tasks.length}` }),
      make('div', { className: 'question', innerHTML: task.question }),
      task.options ? this.showOptions(task, isChecked) : this.showText(task, isChecked),
      isChecked
        ? make('p', {
            className: `remark ${this.isRight(at) ? 'right' : 'wrong'}`,
            role: 'status',
            textContent: this.isRight(at) ? words.right : `${words.wrong} ${task.hint ?? ''}`,
          })
        : '',
      this.button(isChecked ? words.next : words.check, () =>
        isChecked ? this.go() : this.check(),
      ),
    );
    this.trigger('resize');
  }

  showOptions({ options, correct }, isChecked) {
    const answer = this.answers[this.at];
    const type = correct.length > 1 ? 'checkbox' : 'radio';
    const items = options.map((text, index) => {
      const input = make('input', {
        ...{ type, name: 'option', disabled: isChecked, checked: answer.includes(index) },
        onchange: () => {
          const others = type === 'radio' ? [] : answer.filter((other) => other !== index);
          this.answers[this.at] = input.checked ? [...others, index].sort() : others;
          this.tell('interacted');
          this.show();
          this.element.querySelectorAll('input')[index].focus();
        },
      });
      const state = isChecked && (correct.includes(index) ? 'right' : input.checked && 'wrong');

      return make('label', { className: state || '' }, input, make('span', { innerHTML: text }));
    });

    return make('div', { className: 'options' }, ...items);
  }

  showText({ text, gaps }, isChecked) {
    const answer = this.answers[this.at];
    const parts = text.split('___').flatMap((part, index) => {
      const gap = make('input', {
        ...{ type: 'text', value: answer[index] ?? '', disabled: isChecked, autocomplete: 'off' },
        ariaLabel: `${index + 1}`,
        oninput: () => {
          answer[index] = gap.value;
          this.tell('interacted');
        },
      });
      if (isChecked) {
        gap.className = isSame(answer[index], gaps[index]) ? 'right' : 'wrong';
      }

      return index < gaps.length ? [part, gap] : [part];
    });

    return make('p', { className: 'text' }, ...parts);
  }

  showEnd() {
    const { words } = this;
    this.element.replaceChildren(
      make('p', {
        className: 'score',
        role: 'status',
        textContent: `${this.score()} / ${this.max()}`,
      }),
      make('p', { textContent: words.end }),
      this.button(words.again, () => {
        this.begin();
        this.show();
      }),
    );
    this.trigger('resize');
  }

  button(textContent, onclick) {
    return make('button', { type: 'button', textContent, onclick });
  }

  check() {
    this.checked.push(this.at);
    this.tell('answered', this.at);
    this.show();
  }

  go() {
    this.at++;
    this.taskBegan = Date.now();
    if (this.at === this.tasks.length) {
      this.tell('completed');
    }
    this.show();
  }

  points(at) {
    const { gaps, correct } = this.tasks[at];
    const answer = this.answers[at] ?? [];
    const wrong = gaps ? 0 : answer.filter((option) => !correct.includes(option)).length;
    const right = gaps
      ? gaps.filter((gap, index) => isSame(answer[index], gap)).length
      : correct.filter((option) => answer.includes(option)).length;

    return Math.max(0, right - wrong);
  }

  pointsOf({ gaps, correct }) {
    return (gaps ?? correct).length;
  }

  isRight(at) {
    return this.points(at) === this.pointsOf(this.tasks[at]);
  }

  score() {
    return this.tasks.reduce((sum, _, at) => sum + this.points(at), 0);
  }

  max() {
    return this.tasks.reduce((sum, task) => sum + this.pointsOf(task), 0);
  }

  /** Tells what happens: about a task, or about the whole. */
  tell(verb, at) {
    const event = this.createXAPIEventTemplate(verb, at === undefined ? {} : this.about(at));
    const { statement } = event.data;
    if (verb !== 'interacted') {
      const [raw, max] =
        at === undefined
          ? [this.score(), this.max()]
          : [this.points(at), this.pointsOf(this.tasks[at])];
      const began = at === undefined ? this.began : this.taskBegan;
      statement.result = {
        score: { min: 0, raw, max, scaled: raw / max },
        success: at === undefined ? raw >= max / 2 : raw === max,
        completion: true,
        duration: `PT${(Date.now() - began) / 1000}S`,
        ...(at !== undefined && { response: (this.answers[at] ?? []).join('[,]') }),
      };
    }
    this.trigger(event);
  }

  about(at) {
    const { question, options, correct, text, gaps } = this.tasks[at];
    const inEnglish = (words) => ({ 'en-US': words });

    return {
      object: {
        objectType: 'Activity',
        id: `${location.href}?task=${at}`,
        definition: {
          extensions: { 'http://h5p.org/x-api/h5p-subContentId': `task-${at}` },
          type: 'http://adlnet.gov/expapi/activities/cmi.interaction',
          description: inEnglish(text ? `${question}<p>${text}</p>` : question),
          interactionType: options ? 'choice' : 'fill-in',
          choices: options?.map((option, id) => ({ id: `${id}`, description: inEnglish(option) })),
          correctResponsesPattern: [(correct ?? gaps).join('[,]')],
        },
      },
      context: { contextActivities: { parent: [{ objectType: 'Activity', id: location.href }] } },
    };
  }
};

function make(name, { role, ...properties }, ...children) {
  const element = Object.assign(document.createElement(name), properties);
  if (role) {
    element.setAttribute('role', role);
  }
  element.append(...children);

  return element;
}

function isSame(one = '', other = '') {
  return one.trim().toLowerCase() === other.toLowerCase();
}
