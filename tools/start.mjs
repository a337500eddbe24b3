// `npm start`: installs packages, builds the app and serves it with its local back-end. `npm run dev`: the same with
// hot reload. `npm start -- --fresh` deletes the back-end's saved state.
import { installPackages, run } from './prepare.mjs';

installPackages();
const port = process.env.PORT ?? '4420';
const fresh = process.argv.filter((argument) => argument === '--fresh');
if (process.argv.includes('--dev')) {
  const backend = run('tsx', ['watch', 'backend/main.ts', ...fresh], { PORT: port });
  const app = run('vite', ['--host'], { PORT: port });
  process.exit(await Promise.race([backend, app]));
}
const built = await run('vite', ['build', '--logLevel', 'warn']);
process.exit(built || (await run('tsx', ['backend/main.ts', ...fresh], { PORT: port })));
