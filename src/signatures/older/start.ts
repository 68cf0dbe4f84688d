import { startSigning } from './signing.ts';

startSigning();
