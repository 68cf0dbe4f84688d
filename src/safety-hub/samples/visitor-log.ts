import { byId, typed } from '../../ui/by-id.ts';
import { toast } from '../../ui/toast.ts';
import { wireNotices } from '../notices.ts';

byId('btnSignIn').addEventListener('click', () =>
  toast({
    title: 'Signed in',
    description: `${typed('visitorName') || 'Visitor'} is now on site (sample data: nothing was recorded)`,
  }),
);
wireNotices();
