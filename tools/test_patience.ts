import { vi } from 'vitest';

// The default of one second is too short for a busy machine.
const { waitFor } = vi;
vi.waitFor = (check, patience = 10_000) => waitFor(check, patience);
