import { tell } from '../../ui/dialogs.ts';
import { legacyRoutes } from './routes.ts';
import { startRouting, startSiteBar } from './shell.ts';

startSiteBar({ missing: () => tell('Enter a Site ID.'), refused: tell });
startRouting(legacyRoutes);
