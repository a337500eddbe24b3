/** The countries whose numbers are accepted. The first one is the default. */
export const countries = [
  { name: 'Brasil', code: '+55' },
  { name: 'Estados Unidos / Canadá', code: '+1' },
  { name: 'Portugal', code: '+351' },
  { name: 'Espanha', code: '+34' },
  { name: 'México', code: '+52' },
  { name: 'Argentina', code: '+54' },
  { name: 'Colômbia', code: '+57' },
  { name: 'Chile', code: '+56' },
  { name: 'Reino Unido', code: '+44' },
  { name: 'França', code: '+33' },
  { name: 'Alemanha', code: '+49' },
  { name: 'Índia', code: '+91' },
] as const;

/** Removes leading zeros, which many countries use only for domestic calls. */
export function internationalNumber(countryCode: string, typed: string): string {
  return countryCode + typed.replace(/^0+/, '');
}
