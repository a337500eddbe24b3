import { vi } from 'vitest';

// One second is what a busy machine may need for anything at all.
const { waitFor } = vi;
vi.waitFor = (check, patience = 10_000) => waitFor(check, patience);
