/*
 * Builds the lint configuration and derives its import limits from the folders that exist. The
 * folders of src/ are read when the configuration loads; those not named in `layers` count as
 * areas. The layer table and the order of `sharedAreas` then become zones for one path rule, and
 * two small rules search a file's plain text by a pattern. The exported list puts the presets
 * first and narrower blocks after them, so a later block can override what an earlier one set.
 */
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { createNodeResolver, flatConfigs, importX } from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import { defineConfig, globalIgnores } from 'eslint/config'
import ts from 'typescript'
import tseslint from 'typescript-eslint'

/**
 * Resolving '.' gives the folder of this file with a slash at its end, so `${root}src` below needs
 * no separator.
 */
const root = fileURLToPath(new URL('.', import.meta.url))

/**
 * Lint hands TypeScript only the script of a .vue file. If TypeScript has read the same text from the disk, it keeps
 * its types; renewing them for each of these files would take a third of the time.
 */
const readFile = ts.sys.readFile.bind(ts.sys)
// This changes the `ts.sys` object that the whole process shares, and does so while the
// configuration loads, before a file is linted. The original had to be kept first: calling
// `ts.sys.readFile` in here would call this function again without end.
ts.sys.readFile = (path, encoding) => {
  // A missing or empty file passes through as it came. From `<template>…</template><script
  // lang="ts">let a</script>` only `let a` is left, as the lazy match stops at the first closing
  // tag; a component without a script gives an empty text.
  const text = readFile(path, encoding)
  return text && path.endsWith('.vue') ? (/<script[^>]*>([^]*?)<\/script>/.exec(text)?.[1] ?? '') : text
}

/** Which folders of src/ a layer may import; every other folder is an area, above them all. */
const layers = {
  navigation: ['shell', 'backend', 'base', 'device', 'i18n', 'ui'],
  shell: ['backend', 'base', 'device', 'i18n', 'ui'],
  backend: ['base', 'device', 'i18n', 'ui'],
  base: ['device', 'i18n', 'ui'],
  device: ['i18n', 'ui'],
  ui: ['i18n'],
  i18n: [],
}

/** The areas that others build on. Each may use only those before it. */
const sharedAreas = ['ads', 'community', 'member', 'settings', 'payments', 'homeservice']

/**
 * Read from the disk, so a new folder in src/ becomes an area, with its limits, without an entry
 * here. A new layer has to be added to `layers`, or it is treated as an area.
 */
const areas = readdirSync(new URL('src', import.meta.url), { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !(entry.name in layers))
  .map(({ name }) => name)

/** @param {string} area */
const closedTo = (area) => {
  // For `member` this gives `ads` and `community`; for `ads`, the first, it gives nothing. An area
  // outside the list may use all the shared ones.
  const open = sharedAreas.includes(area) ? sharedAreas.slice(0, sharedAreas.indexOf(area)) : sharedAreas
  // What is left is closed: `member` may not import `settings`, nor an area that isn't shared.
  // Layers don't appear in `areas`, so they stay open to each area.
  return areas.filter((other) => other !== area && !open.includes(other))
}

/**
 * In a zone, files under `target` may not import what `from` covers, apart from `except`, whose
 * paths are relative to `from`. So `ui` is closed to all of src/ but `./ui` and `./i18n`. For
 * `i18n` the list is empty, and the message falls back to "no other folder".
 */
const importDirections = [
  ...Object.entries(layers).map(([layer, below]) => ({
    target: `./src/${layer}`,
    from: './src',
    except: [layer, ...below].map((folder) => `./${folder}`),
    message: `${layer}/ may import ${below.join(', ') || 'no other folder'}.`,
  })),
  ...areas.map((area) => ({
    target: `./src/${area}`,
    from: [`./src/!(${area}|ui)/**/*Page.vue`, './src/*.ts'],
    message: "Open another area's page by its route name.",
  })),
  ...areas.map((area) => ({
    target: `./src/${area}`,
    from: closedTo(area).map((other) => `./src/${other}/**/!(*.json)`), // texts may be shared
    message: 'Areas may not depend on each other: see sharedAreas in eslint.config.js.',
  })),
  { target: './src', from: './sandbox', message: 'The app knows its hosts by their addresses only.' },
]

/**
 * Taken from the plugin's own metadata, so the list follows the installed plugin. The names come
 * without the `vue/` prefix, which is added where they are switched off.
 */
const layoutRules = Object.keys(vue.rules).filter((name) => vue.rules[name].meta.type === 'layout')

/**
 * Becomes pairs of a name and 'off' in the block that follows the presets; placed before them, the
 * presets would switch these rules on again.
 */
const off = [
  // Only framework7's types and pages seen from a .ts file are `any`; JSON is `unknown`.
  '@typescript-eslint/no-unsafe-argument',
  '@typescript-eslint/no-unsafe-assignment',
  '@typescript-eslint/no-unsafe-call',
  '@typescript-eslint/no-unsafe-member-access',
  '@typescript-eslint/no-unsafe-return',
  '@typescript-eslint/no-confusing-void-expression',
  '@typescript-eslint/no-unnecessary-type-parameters',
  'vue/require-default-prop',
  ...layoutRules.map((name) => `vue/${name}`),
]

/**
 * @param {RegExp} pattern
 * @param {(match: string) => string} describe
 * @returns {import('eslint').Rule.RuleModule}
 */
const forbid = (pattern, describe) => ({
  // The rule looks at text, not at syntax, so it also finds matches in templates, styles and
  // comments. The pattern needs the `g` flag, as `matchAll` throws without it; `matchAll` works on
  // a copy of the pattern, so no position carries over from one file to the next.
  create: (context) => ({
    // The root node is visited once for a file, so the text is searched once.
    Program() {
      const { sourceCode } = context
      // Each match gives a report of its own, placed at the line and column of its first
      // character.
      for (const { index, 0: match } of sourceCode.text.matchAll(pattern))
        context.report({ loc: sourceCode.getLocFromIndex(index), message: describe(match) })
    },
  }),
})

/**
 * Takes 3, 4, 6 or 8 digits, as in `#fff` or `#15beae80`. The lookahead keeps out longer words and
 * names that merely begin like a colour: `#add-item`, or the slot in `<template #add>`. Five
 * digits don't match either, since a shorter match would be followed by another digit.
 */
const noHexColour = forbid(
  /#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})(?![\w=>-])/gi,
  (colour) => `Use a --dv- variable for ${colour}.`,
)

/** A mark that joins texts, as in `${name}：${value}`. Within a Chinese text it's fine. */
const noFullWidthMark = forbid(
  /(?<![\p{Script=Han}」])[※：；，、（）～％／](?!\p{Script=Han})/gu,
  (mark) => `English has another mark than ${mark}: use one of the texts, such as General.Colon.`,
)

/**
 * When two blocks set the same rule for a file, the later options replace the earlier ones; they
 * aren't merged. The sandbox's ban on app imports and the one for sandbox/areas/ go by different
 * rule names, so a file in sandbox/areas/ is held to both.
 */
export default defineConfig(
  globalIgnores(['dist', 'android', 'ios', '.cache', 'test-results']),
  { files: ['**/*.{js,mjs,ts,vue}'] },
  tseslint.configs.strictTypeChecked,
  vue.configs['flat/recommended'],
  {
    languageOptions: {
      parserOptions: {
        parser: tseslint.parser,
        project: ['tsconfig.json', 'tsconfig.node.json'],
        extraFileExtensions: ['.vue'],
        tsconfigRootDir: root,
      },
    },
    plugins: { 'import-x': importX },
    settings: {
      ...flatConfigs.typescript.settings,
      'import-x/extensions': ['.ts', '.vue'],
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'], 'vue-eslint-parser': ['.vue'] },
      'import-x/resolver-next': [
        createNodeResolver({ extensions: ['.ts', '.js', '.mjs', '.json', '.vue'], alias: { '@': [`${root}src`] } }),
      ],
    },
    rules: {
      ...Object.fromEntries(off.map((name) => [name, 'off'])),
      '@typescript-eslint/restrict-template-expressions': ['error', { allowNumber: true }],
      'import-x/no-restricted-paths': ['error', { basePath: root, zones: importDirections }],
      'vue/no-v-html': 'error',
    },
  },
  { files: ['src/**'], ignores: ['src/device/**'], rules: { 'no-console': 'error' } },
  {
    files: ['src/**'],
    ignores: ['src/{device,i18n}/**', 'src/base/storage.ts', '**/*.{test,samples}.ts'],
    rules: {
      'no-restricted-properties': [
        'error',
        { object: 'localStorage', property: 'setItem', message: 'It throws when the storage is full: use storeText.' },
      ],
    },
  },
  {
    files: ['src/**'],
    ignores: [
      'src/{device,home/guidelines}/**',
      'src/base/dates.ts',
      'src/backend/services/reminders.ts',
      '**/*.{test,samples}.ts',
    ],
    rules: {
      'no-restricted-syntax': [
        'error',
        ...[
          'MemberExpression[property.name=/^[gs]et(FullYear|Month|Date|Day|Hours|Minutes)$|^to(Locale)?(Date|Time)String$/]',
          "NewExpression[callee.name='Date'][arguments.length>1]",
          "MemberExpression[object.name='Date'][property.name='parse']",
        ].map((selector) => ({
          selector,
          message: "That is the phone's time, not the community's: use base/dates.ts.",
        })),
      ],
    },
  },
  { files: ['src/**/*Page.vue'], rules: { 'vue/no-multiple-template-root': 'error' } }, // see docs/framework7.md
  { files: ['{e2e,sandbox,scripts}/**'], rules: { 'import-x/no-cycle': ['error', { ignoreExternal: true }] } },
  {
    files: ['sandbox/**'],
    ignores: ['sandbox/{app,clients,orders}.test.ts', 'sandbox/inProcess.ts'], // compare the app with its hosts
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            { regex: '^@/|/src/', allowTypeImports: true, message: 'The sandbox takes only types of the app.' },
          ],
        },
      ],
    },
  },
  {
    files: ['sandbox/areas/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '\\.\\./(state|server|control|areaControls|loadAreas|hosts/hosts|hosts/files)\\.ts$',
              allowTypeImports: true,
              message: 'This module loads the areas: the sandbox would hang at its start.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['e2e/*/**'],
    rules: {
      'no-restricted-imports': [
        'error',
        { name: '@playwright/test', importNames: ['test'], message: 'The `test` of e2e/test.ts starts the sandbox.' },
      ],
    },
  },
  {
    files: ['src/**/*.vue'],
    ignores: ['src/ui/**'],
    plugins: { colours: { rules: { 'no-hex': noHexColour } } },
    rules: { 'colours/no-hex': 'error' },
  },
  {
    files: ['src/**'],
    ignores: ['src/device/**', 'src/home/guidelines/**', '**/*.{test,samples}.ts'],
    plugins: { marks: { rules: { 'no-full-width': noFullWidthMark } } },
    rules: { 'marks/no-full-width': 'error' },
  },
)
