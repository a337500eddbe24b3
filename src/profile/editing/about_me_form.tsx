import LocationCity from '@mui/icons-material/LocationCityRounded';
import PersonPin from '@mui/icons-material/PersonPinOutlined';
import Public from '@mui/icons-material/PublicRounded';
import { InputAdornment, TextField } from '@mui/material';
import type { ComponentType } from 'react';
import { maxCardLengths } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { CountedField } from '../../widgets/counted_field.tsx';
import { useCountryName } from '../country_names.ts';
import styles from './about_me_form.module.css';
import type { CardEditing } from './card_editing.ts';
import { characters } from './card_editing.ts';
import { FixedValue } from './fixed_value.tsx';
import { FormHeading } from './form_heading.tsx';
import type { OwnCard } from './own_card.ts';

interface PublicFormProps {
  editing: CardEditing;
  card: OwnCard;
}

/** The text fields of the user's public card. */
export function PublicForm({ editing, card }: PublicFormProps) {
  const tr = useTr();
  const countryName = useCountryName();
  const bio = useSelect(editing, (editing) => editing.bio);
  const city = useSelect(editing, (editing) => editing.city);
  const problems = useSelect(editing, (editing) => editing.problems);
  const saving = useSelect(editing, (editing) => editing.saving);
  return (
    <>
      <FormHeading
        icon={PersonPin}
        title={tr('Informações públicas')}
        text={tr('Estas informações aparecem no seu card público.')}
      />
      <CountedField
        data-testid="profile-card-bio"
        label={tr('Biografia')}
        value={bio}
        limit={maxCardLengths.bio}
        measure={characters}
        problem={problems.bio}
        onEdit={(text) => editing.edit('bio', text)}
        disabled={saving}
        multiline
        minRows={3}
        maxRows={5}
        slotProps={{ htmlInput: { dir: 'auto', autoCapitalize: 'sentences' } }}
      />
      <CountedField
        data-testid="profile-card-city"
        label={tr('Cidade')}
        value={city}
        limit={maxCardLengths.city}
        measure={characters}
        problem={problems.city}
        onEdit={(text) => editing.edit('city', text)}
        disabled={saving}
        slotProps={{
          input: { startAdornment: <StartIcon icon={LocationCity} /> },
          htmlInput: { dir: 'auto', autoCapitalize: 'words', enterKeyHint: 'next' },
        }}
      />
      <ResidenceField editing={editing} card={card} />
      <FixedValue
        label={tr('País de registro')}
        value={card.registrationCountryCode ? countryName(card.registrationCountryCode) : tr('Não informado')}
        hint={tr('Registrado pelo aplicativo e não pode ser alterado aqui.')}
      />
    </>
  );
}

function ResidenceField({ editing, card }: PublicFormProps) {
  const tr = useTr();
  const countryName = useCountryName();
  const residence = useSelect(editing, (editing) => editing.residenceCountryCode);
  const saving = useSelect(editing, (editing) => editing.saving);
  const countries = card.countryCodes
    .map((code) => ({ code, name: countryName(code) }))
    .sort((a, b) => (a.name < b.name ? -1 : 1));
  return (
    <TextField
      className={styles.countries}
      select
      label={tr('País de residência')}
      // If the saved country is no longer offered, the field is empty, but the country stays until another is chosen.
      value={residence && card.countryCodes.includes(residence) ? residence : ''}
      onChange={(event) => editing.chooseResidence(event.target.value || null)}
      disabled={saving}
      slotProps={{
        select: { native: true },
        inputLabel: { shrink: true },
        input: { startAdornment: <StartIcon icon={Public} /> },
      }}
    >
      <option value="">{tr('Não informar')}</option>
      {countries.map(({ code, name }) => (
        <option key={code} value={code}>
          {name} ({code})
        </option>
      ))}
    </TextField>
  );
}

function StartIcon({ icon: Icon }: { icon: ComponentType }) {
  return (
    <InputAdornment position="start">
      <Icon />
    </InputAdornment>
  );
}
