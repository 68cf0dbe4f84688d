// oxlint-disable unicorn/no-empty-file

/**
 * One engine serves all inspection forms: site choice, autosave, photos, position and signature. Each form's page
 * brings it along (`forms/engine`), so a page that still asks for this address needs nothing from it.
 */
