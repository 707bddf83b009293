#include "tg_transliteration.hpp"

#include <cstddef>

namespace {

struct alphabet {
    char32_t first;
    std::size_t width;  // of one letter's place in the row
    std::string_view letters;
};

// clang-format off
constexpr alphabet alphabets[] = {
    {0x0100, 3,
     // Ā  ā  Ă  ă  Ą  ą  Ć  ć  Ĉ  ĉ  Ċ  ċ  Č  č  Ď  ď
       "A  a  A  a  A  a  C  c  C  c  C  c  C  c  D  d  "
     // Đ  đ  Ē  ē  Ĕ  ĕ  Ė  ė  Ę  ę  Ě  ě  Ĝ  ĝ  Ğ  ğ
       "D  d  E  e  E  e  E  e  E  e  E  e  G  g  G  g  "
     // Ġ  ġ  Ģ  ģ  Ĥ  ĥ  Ħ  ħ  Ĩ  ĩ  Ī  ī  Ĭ  ĭ  Į  į
       "G  g  G  g  H  h  H  h  I  i  I  i  I  i  I  i  "
     // İ  ı  Ĳ  ĳ  Ĵ  ĵ  Ķ  ķ  ĸ  Ĺ  ĺ  Ļ  ļ  Ľ  ľ  Ŀ
       "I  i  IJ ij J  j  K  k  k  L  l  L  l  L  l  L  "
     // ŀ  Ł  ł  Ń  ń  Ņ  ņ  Ň  ň  ŉ  Ŋ  ŋ  Ō  ō  Ŏ  ŏ
       "l  L  l  N  n  N  n  N  n  'n N  n  O  o  O  o  "
     // Ő  ő  Œ  œ  Ŕ  ŕ  Ŗ  ŗ  Ř  ř  Ś  ś  Ŝ  ŝ  Ş  ş
       "O  o  OE oe R  r  R  r  R  r  S  s  S  s  S  s  "
     // Š  š  Ţ  ţ  Ť  ť  Ŧ  ŧ  Ũ  ũ  Ū  ū  Ŭ  ŭ  Ů  ů
       "S  s  T  t  T  t  T  t  U  u  U  u  U  u  U  u  "
     // Ű  ű  Ų  ų  Ŵ  ŵ  Ŷ  ŷ  Ÿ  Ź  ź  Ż  ż  Ž  ž  ſ
       "U  u  U  u  W  w  Y  y  Y  Z  z  Z  z  Z  z  s  "},
    {0x0380, 3,
     //                   Ά     Έ  Ή  Ί     Ό     Ύ  Ώ
       "                  A     E  I  I     O     Y  O  "
     // ΐ  Α  Β  Γ  Δ  Ε  Ζ  Η  Θ  Ι  Κ  Λ  Μ  Ν  Ξ  Ο
       "i  A  V  G  D  E  Z  I  Th I  K  L  M  N  X  O  "
     // Π  Ρ     Σ  Τ  Υ  Φ  Χ  Ψ  Ω  Ϊ  Ϋ  ά  έ  ή  ί
       "P  R     S  T  Y  F  Ch Ps O  I  Y  a  e  i  i  "
     // ΰ  α  β  γ  δ  ε  ζ  η  θ  ι  κ  λ  μ  ν  ξ  ο
       "y  a  v  g  d  e  z  i  th i  k  l  m  n  x  o  "
     // π  ρ  ς  σ  τ  υ  φ  χ  ψ  ω  ϊ  ϋ  ό  ύ  ώ
       "p  r  s  s  t  y  f  ch ps o  i  y  o  y  o     "},
    {0x0400, 5,
     // Ѐ    Ё    Ђ    Ѓ    Є    Ѕ    І    Ї    Ј    Љ    Њ    Ћ    Ќ    Ѝ    Ў    Џ
       "E    Yo   Dj   G    Ye   Dz   I    Yi   J    Lj   Nj   C    K    I    U    Dz   "
     // А    Б    В    Г    Д    Е    Ж    З    И    Й    К    Л    М    Н    О    П
       "A    B    V    G    D    E    Zh   Z    I    Y    K    L    M    N    O    P    "
     // Р    С    Т    У    Ф    Х    Ц    Ч    Ш    Щ    Ъ    Ы    Ь    Э    Ю    Я
       "R    S    T    U    F    Kh   Ts   Ch   Sh   Shch '    Y    '    E    Yu   Ya   "
     // а    б    в    г    д    е    ж    з    и    й    к    л    м    н    о    п
       "a    b    v    g    d    e    zh   z    i    y    k    l    m    n    o    p    "
     // р    с    т    у    ф    х    ц    ч    ш    щ    ъ    ы    ь    э    ю    я
       "r    s    t    u    f    kh   ts   ch   sh   shch '    y    '    e    yu   ya   "
     // ѐ    ё    ђ    ѓ    є    ѕ    і    ї    ј    љ    њ    ћ    ќ    ѝ    ў    џ
       "e    yo   dj   g    ye   dz   i    yi   j    lj   nj   c    k    i    u    dz   "},
};
// clang-format on

struct symbols {
    char32_t first;
    char32_t last;
    std::string_view text;
};

constexpr symbols symbol_texts[] = {
    {0x00A0, 0x00A0, " "},     // no-break space
    {0x0218, 0x0218, "S"},     // Ș, with a comma below
    {0x0219, 0x0219, "s"},     // ș
    {0x021A, 0x021A, "T"},     // Ț
    {0x021B, 0x021B, "t"},     // ț
    {0x02BC, 0x02BC, "'"},     // modifier apostrophe
    {0x037E, 0x037E, "?"},     // Greek question mark
    {0x0490, 0x0490, "G"},     // Ґ
    {0x0491, 0x0491, "g"},     // ґ
    {0x1E9E, 0x1E9E, "SS"},    // ẞ
    {0x2000, 0x200A, " "},     // spaces of any width
    {0x2010, 0x2015, "-"},     // hyphens and dashes
    {0x2018, 0x2019, "'"},     // ‘ ’
    {0x201A, 0x201A, ","},     // ‚
    {0x201C, 0x201E, "\""},    // “ ” „
    {0x2026, 0x2026, "..."},   // …
    {0x2028, 0x2029, " "},     // ends of lines and paragraphs
    {0x202F, 0x202F, " "},     // narrow no-break space
    {0x2032, 0x2032, "'"},     // ′
    {0x2033, 0x2033, "\""},    // ″
    {0x2039, 0x2039, "<"},     // ‹
    {0x203A, 0x203A, ">"},     // ›
    {0x203C, 0x203C, "!!"},    // ‼
    {0x2049, 0x2049, "!?"},    // ⁉
    {0x205F, 0x205F, " "},     // mathematical space
    {0x20AC, 0x20AC, "EUR"},   // €
    {0x2122, 0x2122, "(TM)"},  // ™
    {0x21D2, 0x21D2, "=>"},    // ⇒
    {0x2212, 0x2212, "-"},     // −
    {0x2248, 0x2248, "~"},     // ≈
    {0x2260, 0x2260, "!="},    // ≠
    {0x2264, 0x2264, "<="},    // ≤
    {0x2265, 0x2265, ">="},    // ≥
    {0x25B6, 0x25B6, ">"},     // ▶
    {0x25B8, 0x25B8, ">"},     // ▸
    {0x25BA, 0x25BA, ">"},     // ►
    {0x25C0, 0x25C0, "<"},     // ◀
    {0x25C2, 0x25C2, "<"},     // ◂
    {0x25C4, 0x25C4, "<"},     // ◄
};

}  // namespace

std::string_view tg_transliterate(char32_t code_point)
{
    for (const symbols& range : symbol_texts)
        if (code_point >= range.first && code_point <= range.last)
            return range.text;
    for (const alphabet& rows : alphabets) {
        const std::size_t count = rows.letters.size() / rows.width;
        if (code_point < rows.first || code_point - rows.first >= count)
            continue;
        const std::string_view place = rows.letters.substr((code_point - rows.first) * rows.width, rows.width);
        return place.substr(0, place.find(' '));
    }
    return {};
}
