import type { Block, FormPage } from '../engine/definition.ts';
import { bindEvidence, type Evidence } from './evidence.ts';

/** Checks that are each answered pass, fail or not applicable, with a reason and evidence. */
export interface AnswersBlock extends Block<CheckResult[]> {
  kind: 'answers';
  items: readonly string[];
  /** What the record calls the reason. */
  reason: 'explanation' | 'notes';
  reasonLabel: string;
  placeholder: string;
}

export interface CheckResult extends Evidence {
  index: number;
  check: string;
  /** Empty when unanswered, which only a draft may leave it. */
  result: '' | 'pass' | 'fail' | 'na';
  explanation?: string;
  notes?: string;
}

export const answers = (options: Omit<AnswersBlock, 'kind' | 'bind'>): AnswersBlock => ({
  kind: 'answers',
  ...options,
  bind(root, page) {
    const rows = [...root.querySelectorAll<HTMLElement>('.check')].map((row) => bindCheckRow(row, page));
    return {
      collect: () =>
        rows.map(({ element, evidence }, index) => ({
          index: index + 1,
          check: options.items[index]!,
          result: (element.querySelector<HTMLInputElement>(':checked')?.value ?? '') as CheckResult['result'],
          [options.reason]: element.querySelector<HTMLInputElement>('[data-reason]')!.value.trim(),
          ...evidence.collect(),
        })),
      reset: () => rows.forEach(({ reset }) => reset()),
      settled: () => Promise.all(rows.map(({ evidence }) => evidence.settled?.())),
    };
  },
});

function bindCheckRow(element: HTMLElement, page: FormPage) {
  const evidence = bindEvidence(element, page);
  const opener = element.querySelector<HTMLButtonElement>('[aria-expanded]')!;
  const open = (isOpen: boolean) => (opener.ariaExpanded = String(isOpen));
  opener.addEventListener('click', () => open(opener.ariaExpanded !== 'true'));
  // A failed check wants a reason and a picture, so both are there at once.
  element.addEventListener('change', ({ target }) => {
    if ((target as HTMLInputElement).value === 'fail') open(true);
  });
  return {
    element,
    evidence,
    reset() {
      evidence.reset();
      open(false);
    },
  };
}
