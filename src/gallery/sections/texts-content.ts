const picture = (color: string, label: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 320"><rect width="640" height="320" fill="${color}"/><circle cx="500" cy="90" r="44" fill="#ffd76a"/><path d="M0 320V220q110-70 220 0t220 0 200-20v120z" fill="#3d7d4f"/><text x="32" y="60" font-family="sans-serif" font-size="28" fill="#fff">${label}</text></svg>`,
  )}`;

const diagram = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="240" height="90"><path d="M10 70h220M10 70V10M10 70L120 25l110 30" fill="none" stroke="#000" stroke-width="2"/><text x="130" y="20" font-size="14">NADPH</text></svg>',
)}`;

const icon = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24"><circle cx="12" cy="12" r="12" fill="#e08030"/></svg>',
)}`;

/** A page of a course, with all that pages are made of. */
export const COURSE_PAGE = `
<h2 id="start">Unit 4: Photosynthesis and respiration</h2>
<p>Plants turn light into <strong>chemical energy</strong>. In this unit you measure how fast that happens, and you read
<a href="https://example.com/article">an article about algae</a>. The <a href="#answers">answers</a> stand at the end.</p>
<p><img src="${picture('#4e86b8', 'Field station')}" alt="A field under the sun" width="640" height="320"></p>
<p>It happens in the <span data-toggle="tooltip" data-html="true" title="The <b>green</b> parts of a cell">chloroplasts</span>,
by day only. <a href="#" data-toggle="popover" data-content="At night, plants only breathe."><i class="icon"></i></a></p>
<h3>What you need</h3>
<ul><li>A jar and fresh pond weed</li><li>A lamp of at least 40 W<ul><li>or a window to the south</li></ul></li>
<li>A worksheet, see <code>unit-4/worksheet.pdf</code></li></ul>
<h3>The reaction</h3>
<p>Six molecules of carbon dioxide give one of sugar:</p>
<p>$$\\ce{6CO2 + 6H2O ->[light] C6H12O6 + 6O2}$$</p>
<p>The rate grows with the light until \\(v = \\frac{v_{\\max}\\, I}{K + I}\\) comes near \\(v_{\\max}\\).</p>
<blockquote><p>Measure three times, write down all three, and only then think about the mean.</p></blockquote>
<h3>Results of last year</h3>
<table><caption>Bubbles in a minute, by distance to the lamp</caption><thead><tr><th>Group</th><th>10 cm</th><th>20 cm</th>
<th>30 cm</th><th>40 cm</th><th>50 cm</th><th>Remarks</th></tr></thead><tbody>
<tr><td>Anggrek</td><td>48</td><td>31</td><td>17</td><td>9</td><td>4</td><td>The water had become warm after ten minutes</td></tr>
<tr><td>Melati</td><td>52</td><td>29</td><td>15</td><td>8</td><td>5</td><td></td></tr></tbody></table>
<pre><code>rate = bubbles / minutes
print(f"{rate:.1f} bubbles a minute, which is {rate / reference * 100:.0f} % of the reference value")</code></pre>
<ol><li>Count the bubbles.</li><li>Move the lamp.</li></ol>
<p dir="rtl" lang="ar">النباتات تحول الضوء إلى طاقة كيميائية، وهذا ما نقيسه هنا.</p>
<p>النباتات تحول الضوء إلى طاقة</p>
<p>Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft and
https://example.com/a/very/long/address/that/nobody/ever/shortened/because/it/was/copied/from/somewhere</p>
<hr><h3 id="answers">Answers</h3><details><summary>How many bubbles?</summary><p>About fifty at 10 cm.</p></details>`;

/** Word processors and other pages bring their colours, sizes and fixed widths along. */
export const PASTED_TEXT = `
<p style="color:#000000;background-color:transparent;font-family:Arial">Black on transparent, as word processors write it.</p>
<p style="color: rgb(0, 0, 0); background: white">Black on white.</p>
<p><span style="color:#c00000">Dark red</span>, <span style="color:yellow">yellow</span>, <span style="color:navy">navy</span>,
<span style="background-color:yellow">on yellow</span>, <span style="background:#1a2b5c;color:white">white on blue</span>,
<font color="black">old black</font></p>
<table><tr style="background:#1a2b5c;color:white"><th>A heading that is white on blue</th></tr></table>
<div style="background:#fff3cd"><blockquote>Quoted on yellow</blockquote><p><code>code</code> <input value="and a field" aria-label="Field"></p></div>
<div style="background:#1a2b5c;color:white">White on blue<p style="background:white;color:black">Black on white in it</p></div>
<p><span style="background:rgba(255,255,255,0)">As the page</span>, <code style="background:rgba(175,184,193,0.2)">a touch of grey</code></p>
<p style="white-space-collapse:preserve">Two lines,\nas browsers copy them.</p>
<p style="margin-left:-400px;position:fixed;top:0">This one wanted to lie elsewhere.</p>
<p style="position:relative"><img src="${diagram}" alt="Diagram drawn in black"><b style="position:absolute;left:20px">On it</b></p>
<p style="position:relative"><img src="${icon}" alt=""><b style="position:absolute;left:32px">Beside an icon</b></p>
<table width="900" border="1"><tr><td bgcolor="#ffeeaa">A layout table of 900 pixels</td><td>with two cells</td></tr></table>
<div style="width:1200px">A block that is wider than the screen, with a text that should still be readable.</div>
<div style="height:50px;width:300px">A box of a fixed height, which holds its words on a wide screen, but not where lines are short, and there they go on.</div>`;

export const SHORT_TEXTS = [
  'Energi dan perubahannya',
  'Biology <em>advanced</em> &amp; energi',
  `Group <img src="${diagram}" alt="A" style="height:90px"> of <strong>Energi</strong>`,
  'One line<br>and another',
];
