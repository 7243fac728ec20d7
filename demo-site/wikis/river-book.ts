import type { SamplePage } from './seed.ts';

const t = (en: string, id: string) => ({ en, id });

/** The pages of the wiki that all classes write. */
export const riverBook: SamplePage[] = [
  {
    title: t('Our river', 'Sungai kita'),
    text: t(
      `<p>The Ciliwung begins on Mount Pangrango and ends in the Bay of Jakarta, 120 kilometres later. Four million people live beside it. We are some of them.</p>
<h3>From the spring to the sea</h3>
<p>At [[The spring]] you can drink from it. In Bogor it is full of children, in Depok of rubber tyres, and in Manggarai it is stopped by a gate.</p>
<p><img src="@@PLUGINFILE@@/secchi.svg" alt="A black and white disc on a rope, half way down in brown water"></p>
<h3>Who lives here</h3>
<p>More than you would think: see [[Who lives in the river]].</p>
<h3>Rain + high tide</h3>
<p>When both come on one day, the water has nowhere to go. Then read [[Floods]], and [[What to do when the water comes]], which nobody has written yet.</p>`,
      `<p>Ciliwung berawal di Gunung Pangrango dan berakhir di Teluk Jakarta, 120 kilometer kemudian. Empat juta orang tinggal di tepinya. Kita sebagian dari mereka.</p>
<h3>Dari mata air ke laut</h3>
<p>Di [[Mata air]], airnya bisa diminum. Di Bogor sungai ini penuh anak-anak, di Depok penuh ban bekas, dan di Manggarai ia dihentikan pintu air.</p>
<p><img src="@@PLUGINFILE@@/secchi.svg" alt="Cakram hitam putih pada tali, setengah jalan di air cokelat"></p>
<h3>Siapa yang tinggal di sini</h3>
<p>Lebih banyak daripada yang kamu kira: lihat [[Penghuni sungai]].</p>
<h3>Hujan + air pasang</h3>
<p>Kalau keduanya datang pada hari yang sama, air tidak bisa ke mana-mana. Bacalah [[Banjir]], dan [[Yang harus dilakukan ketika air datang]], yang belum ditulis siapa pun.</p>`,
    ),
    by: 3,
    days: 40,
    tags: ['air', 'peta'],
  },
  {
    title: t('The spring', 'Mata air'),
    text: t(
      `<p>It took us three hours to walk up. At the end there is no lake and no sign, only moss that drips.</p>
<h3>What we measured</h3>
<table><tbody><tr><th>Where</th><th>Temperature</th><th>How deep we could see</th></tr><tr><td>Below the moss</td><td>16 °C</td><td>to the ground</td></tr><tr><td>First bridge</td><td>19 °C</td><td>to the ground</td></tr><tr><td>Tea gardens</td><td>21 °C</td><td>60 cm</td></tr></tbody></table>
<p>Back to [[Our river]].</p>`,
      `<p>Kami berjalan naik selama tiga jam. Di ujungnya tidak ada danau dan tidak ada papan, hanya lumut yang menetes.</p>
<h3>Yang kami ukur</h3>
<table><tbody><tr><th>Tempat</th><th>Suhu</th><th>Kejernihan</th></tr><tr><td>Di bawah lumut</td><td>16 °C</td><td>sampai dasar</td></tr><tr><td>Jembatan pertama</td><td>19 °C</td><td>sampai dasar</td></tr><tr><td>Kebun teh</td><td>21 °C</td><td>60 cm</td></tr></tbody></table>
<p>Kembali ke [[Sungai kita]].</p>`,
    ),
    by: 21,
    days: 30,
    tags: ['air', 'hutan'],
  },
  {
    title: t('Who lives in the river', 'Penghuni sungai'),
    text: t(
      `<p>We only write down what one of us has seen.</p>
<h3>In the water</h3>
<ul><li>Catfish, everywhere</li><li>Water monitors, from Depok on</li></ul>
<h3>Above it</h3>
<ul><li>Kingfishers, at the bridge of our school</li><li>Dragonflies</li></ul>`,
      `<p>Kita hanya mencatat yang sudah dilihat salah satu dari kita.</p>
<h3>Di dalam air</h3>
<ul><li>Lele, di mana-mana</li><li>Biawak, mulai dari Depok</li></ul>
<h3>Di atasnya</h3>
<ul><li>Raja udang, di jembatan sekolah kita</li><li>Capung</li></ul>`,
    ),
    by: 20,
    days: 21,
    tags: ['ekosistem'],
    openChange: {
      by: 5,
      text: t(
        `<p>We only write down what one of us has seen.</p>
<h3>In the water</h3>
<ul><li>Catfish, everywhere</li><li>Water monitors, from Depok on</li><li>A turtle in Kalibata, on Sunday!</li></ul>
<h3>Above it</h3>
<ul><li>Kingfishers, at the bridge of our school</li><li>Dragonflies</li></ul>`,
        `<p>Kita hanya mencatat yang sudah dilihat salah satu dari kita.</p>
<h3>Di dalam air</h3>
<ul><li>Lele, di mana-mana</li><li>Biawak, mulai dari Depok</li><li>Seekor bulus di Kalibata, hari Minggu!</li></ul>
<h3>Di atasnya</h3>
<ul><li>Raja udang, di jembatan sekolah kita</li><li>Capung</li></ul>`,
      ),
    },
  },
  {
    title: t('Floods', 'Banjir'),
    text: t(
      `<p>My grandmother marks every flood on the wall of her kitchen. The highest line is that of 2007, and it is higher than I am.</p>
<p>Whoever lives by the river knows the numbers of the gate in Manggarai. At 950 cm we carry the television upstairs.</p>`,
      `<p>Nenek saya menandai setiap banjir di dinding dapurnya. Garis tertinggi dari tahun 2007, dan lebih tinggi daripada saya.</p>
<p>Siapa pun yang tinggal di tepi sungai tahu angka pintu air Manggarai. Pada 950 cm kami membawa televisi ke atas.</p>`,
    ),
    by: 6,
    days: 12,
    tags: ['hujan', 'kota'],
  },
];
