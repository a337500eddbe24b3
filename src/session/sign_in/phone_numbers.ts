/** Whose telephone numbers can be chosen, the first one being there from the start. */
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

/** Without the 0 that many countries put before a number when it is called from within. */
export function internationalNumber(countryCode: string, typed: string): string {
  return countryCode + typed.replace(/^0+/, '');
}
