import { openBackend } from './backend.ts';
import { port, storeFile, workFolder } from './place.ts';
import { serveTogether } from './serve.ts';

const backend = await openBackend({ file: storeFile });
try {
  const { address } = await serveTogether(backend, `${workFolder}/dist`, port);
  backend.greet(address);
} catch (error) {
  const isTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE';
  console.error(
    isTaken ? `Port ${port} is in use. Stop what runs there, or choose another: PORT=5001 npm start` : error,
  );
  process.exit(1);
}
