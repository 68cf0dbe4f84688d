/*
 * Tells a signed-in director their own email and contact name.
 */
import { area, forRoles } from '../area.ts';

export default area({
  routes: {
    'GET /api/director/me': forRoles(['director'], ({ user }) => ({
      ok: true,
      user: { email: user.email, contact_name: user.contact_name },
    })),
  },
});
