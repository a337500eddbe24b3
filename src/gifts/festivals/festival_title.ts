import { tr } from '../../i18n/locale.ts';

/** Titles of common festivals in the languages that the back-end may send. They are shown in the user's language. */
const usualTitles: ReadonlyArray<{ title: () => string; names: readonly string[] }> = [
  {
    title: () => tr('Festival de Presentes'),
    names: [
      'Festival de Presentes',
      'Gift Festival',
      'Festival de Regalos',
      'Festival des cadeaux',
      'Festival dei regali',
      'Geschenkfestival',
      'उपहार उत्सव',
      'مهرجان الهدايا',
      '礼物节',
      'ギフトフェスティバル',
      '선물 페스티벌',
      'Festival Hadiah',
      'Hediye Festivali',
      'Фестиваль подарков',
      'Lễ hội quà tặng',
    ],
  },
  {
    title: () => tr('Festival de Diamantes'),
    names: [
      'Festival de Diamantes',
      'Diamond Festival',
      'Festival des diamants',
      'Festival dei diamanti',
      'Diamantenfestival',
      'हीरा उत्सव',
      'مهرجان الألماس',
      '钻石节',
      'ダイヤモンドフェスティバル',
      '다이아몬드 페스티벌',
      'Festival Berlian',
      'Elmas Festivali',
      'Фестиваль алмазов',
      'Lễ hội kim cương',
    ],
  },
  {
    title: () => tr('Festival de Recarga'),
    names: [
      'Festival de Recarga',
      'Recharge Festival',
      'Festival de Recargas',
      'Festival des recharges',
      'Festival delle ricariche',
      'Aufladefestival',
      'रिचार्ज उत्सव',
      'مهرجان الشحن',
      '充值节',
      'チャージフェスティバル',
      '충전 페스티벌',
      'Festival Isi Ulang',
      'Yükleme Festivali',
      'Фестиваль пополнений',
      'Lễ hội nạp tiền',
    ],
  },
];

export function festivalTitle(title: string): string {
  return usualTitles.find(({ names }) => names.includes(title))?.title() ?? title;
}
