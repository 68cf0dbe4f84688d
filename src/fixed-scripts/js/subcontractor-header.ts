/*
 * Wires the logout first, then starts filling the header without awaiting it.
 */
import { fillHeader, wireLogout } from '../../layouts/frame/header.ts';
import { whenParsed } from '../../runtime/page.ts';

whenParsed(() => {
  wireLogout();
  void fillHeader();
});
