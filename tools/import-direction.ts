/*
 * Compares the folders of the importing and the imported file and reports an import that runs the
 * wrong way. The linter calls `create` for a file and `check` for its imports and re-exports;
 * `check` turns both paths into ones from the root and reports what `objection` answers.
 */
import { dirname, relative, resolve, sep } from 'node:path';

/** A rule for the linter. Imports run one way: pages → areas → layouts → components → ui → runtime. */

const foundation = ['runtime', 'styles', 'ui', 'components', 'layouts'];
/**
 * These may import from anywhere in `src`.
 */
const screens = ['pages', 'fixed-scripts'];
const sharedOfArea = /\/(records|requests)\.ts$/;

/** Why the one file may not import the other, if it may not. Both paths begin at the project's root. */
export function objection(importer: string, imported: string, isTypeOnly: boolean): string | undefined {
  // `src/ui/table.ts` gives the tree `src` and the folder `ui`.
  const [tree, from = ''] = importer.split('/');
  const [otherTree, to = ''] = imported.split('/');
  if (tree === 'local' && otherTree === 'src') {
    const isPure =
      isTypeOnly ||
      /\/(records|runtime\/roles|runtime\/permissions|runtime\/text|ui\/csv|ui\/pdf-letters)\.ts$/.test(imported);
    return isPure ? undefined : 'The local backend takes only types, the roles and `records.ts` from the screens.';
  }
  if (tree !== 'src' || importer.endsWith('.test.ts')) return undefined;
  if (otherTree !== 'src') return 'The screens know nothing of the local backend and the tests.';
  if (from === to || screens.includes(from)) return undefined;
  if (foundation.includes(from)) {
    // Only names earlier in the list lie below: `components` may use `ui`, but `ui` may not use
    // `components`. An area is not in the list, so it is refused too.
    const isBelow = foundation.slice(0, foundation.indexOf(from)).includes(to);
    return isBelow ? undefined : `"${from}" lies below "${to}" and cannot know it.`;
  }
  if (foundation.includes(to) || sharedOfArea.test(imported)) return undefined;
  return 'An area may use `records.ts` and `requests.ts` of another. What else two areas need moves to `ui`.';
}

interface Import {
  source?: { value?: unknown } | null;
  importKind?: string;
}

interface Context {
  filename: string;
  report(finding: { node: Import; message: string }): void;
}

/**
 * `objection` splits at `/`, so Windows paths are turned round. The linter must be started in the
 * project's root.
 */
const fromRoot = (path: string) => relative(process.cwd(), path).replaceAll(sep, '/');

function create(context: Context) {
  const { filename } = context;
  const check = (node: Import) => {
    const path = node.source?.value;
    // An export without `from` has no source, a computed `import()` has no fixed text, and a
    // package's name does not begin with a dot. All of these pass.
    if (typeof path !== 'string' || !path.startsWith('.')) return;
    const imported = fromRoot(resolve(dirname(filename), path));
    const message = objection(fromRoot(filename), imported, node.importKind === 'type');
    if (message) context.report({ node, message });
  };
  return {
    ImportDeclaration: check,
    ImportExpression: check,
    ExportNamedDeclaration: check,
    ExportAllDeclaration: check,
  };
}

export default { meta: { name: 'house' }, rules: { 'import-direction': { create } } };
