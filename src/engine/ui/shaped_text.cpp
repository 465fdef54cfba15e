#include "engine/ui/shaped_text.h"

#include <algorithm>
#include <new>

#include <fribidi.h>
#include <hb.h>
#include <linebreak.h>

#include "engine/core/unicode.h"
#include "engine/ui/letters.h"
#include "engine/ui/system_fonts.h"

namespace Engine {
namespace {

hb_unicode_general_category_t CategoryOf(char32_t letter) {
  return hb_unicode_general_category(hb_unicode_funcs_get_default(), letter);
}
hb_script_t ScriptOf(char32_t letter) { return hb_unicode_script(hb_unicode_funcs_get_default(), letter); }

bool IsBlank(char32_t letter) {
  const auto category = CategoryOf(letter);
  return category == HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR || category == HB_UNICODE_GENERAL_CATEGORY_CONTROL;
}

/// The tag of the language whose forms the letters take. Japanese and Korean texts can be told by their own letters.
std::string LanguageOf(std::u32string_view text) {
  const std::string& ofApp = Font::Language();
  bool hasChinese = false;
  for (const char32_t letter : text) {
    const hb_script_t script = ScriptOf(letter);
    if (script == HB_SCRIPT_HIRAGANA || script == HB_SCRIPT_KATAKANA) return "ja";
    if (script == HB_SCRIPT_HANGUL) return "ko";
    hasChinese = hasChinese || script == HB_SCRIPT_HAN;
  }
  return !hasChinese || ofApp.starts_with("zh-") || ofApp.starts_with("ja") ? ofApp : "zh-cn";
}

/// How deeply directions are nested at each letter, by the Unicode bidirectional algorithm. The first letter with a
/// direction decides that of the paragraph.
std::vector<FriBidiLevel> LevelsOf(const std::u32string& letters) {
  std::vector<FriBidiLevel> levels(letters.size());
  // Texts made of the forms that Arabic letters take within words are stored in the order in which they are shown.
  const auto isForm = [](char32_t letter) { return letter >= 0xFE70 && letter < 0xFEFF; };
  if (std::ranges::any_of(letters, isForm)) return levels;

  const auto* text = reinterpret_cast<const FriBidiChar*>(letters.data());
  const auto count = static_cast<FriBidiStrIndex>(letters.size());
  std::vector<FriBidiCharType> types(letters.size());
  std::vector<FriBidiBracketType> brackets(letters.size());
  fribidi_get_bidi_types(text, count, types.data());
  fribidi_get_bracket_types(text, count, types.data(), brackets.data());
  FriBidiParType direction = FRIBIDI_PAR_ON;
  if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data()) == 0) {
    throw std::bad_alloc();
  }
  return levels;
}

/// Whether a letter is shown in colours, by itself or because of what stands behind it.
bool IsEmoji(std::u32string_view letter) {
  constexpr char32_t kPlain = 0xFE0E, kInColors = 0xFE0F;
  constexpr std::u32string_view kAmongSigns =
      U"⌚⌛⏩⏪⏫⏬⏰⏳◽◾☔☕♈♉♊♋♌♍♎♏♐♑♒♓♿⚓⚡⚪⚫⚽⚾⛄⛅⛎⛔⛪⛲⛳⛵⛺⛽✅✊✋✨❌❎❓❔❕❗➕➖➗➰"
      U"➿⬛⬜⭐⭕";
  const auto has = [&](char32_t sign) { return letter.find(sign) != letter.npos; };
  const char32_t first = letter.front();
  if (has(kPlain)) return false;
  return has(kInColors) || (first >= 0x1F000 && first < 0x20000) || kAmongSigns.find(first) != kAmongSigns.npos;
}

const Font::Face& FaceFor(std::u32string_view letter, const Font::Face& own, std::string_view language) {
  if (IsBlank(letter.front()) || ContinuesLetter(letter.front())) return own;
  // The default font has some emoji, too, but in one colour.
  const bool isEmoji = IsEmoji(letter);
  if (own.Has(letter) && !(isEmoji && &own == &Font::Default()->GetFace())) return own;
  if (const auto face = SystemFonts::Find(letter, isEmoji ? SystemFonts::kEmoji : language)) return *face;
  return letter.size() > 1 ? FaceFor(letter.substr(0, 1), own, language) : own;
}

/// Letters of one font, direction and script, which are shaped together, so that Arabic joins and accents sit where they
/// belong.
struct Run {
  size_t begin;
  size_t end;
  const Font::Face* face;
  FriBidiLevel level;
  hb_script_t script;
};

std::vector<Run> RunsOf(const std::u32string& letters, const Font::Face& own, std::string_view language) {
  const std::vector<FriBidiLevel> levels = LevelsOf(letters);
  std::vector<Run> runs;
  for (size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
    for (end = begin + 1; end < letters.size() && ContinuesLetter(letters[end]);) ++end;
    const Font::Face& face = FaceFor(std::u32string_view(letters).substr(begin, end - begin), own, language);
    const hb_script_t script = ScriptOf(letters[begin]);
    const auto isAny = [](hb_script_t some) { return some == HB_SCRIPT_COMMON || some == HB_SCRIPT_INHERITED; };
    Run* last = runs.empty() ? nullptr : &runs.back();
    if (!last || last->face != &face || last->level != levels[begin] ||
        (last->script != script && !isAny(script) && !isAny(last->script))) {
      runs.push_back({begin, end, &face, levels[begin], script});
      continue;
    }
    last->end = end;
    if (isAny(last->script)) last->script = script;
  }
  return runs;
}

/// Adds the letters of a run. `breaks` tells for each letter of the text whether a line may end behind it.
void Shape(const Run& run, const std::u32string& letters, const std::string& language, const std::vector<char>& breaks,
           std::vector<ShapedLetter>& into) {
  hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(letters.data()), static_cast<int>(letters.size()),
                      static_cast<unsigned>(run.begin), static_cast<int>(run.end - run.begin));
  hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_script(buffer, run.script);
  hb_buffer_set_language(buffer, hb_language_from_string(language.c_str(), -1));
  hb_shape(run.face->shaper, buffer, nullptr, 0);
  if (run.level % 2) hb_buffer_reverse(buffer);  // back into the order in which they are read
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  const auto length = [&](hb_position_t units) { return static_cast<float>(units) * run.face->unit; };
  for (unsigned i = 0; i < count; ++i) {
    const size_t next = i + 1 < count ? infos[i + 1].cluster : run.end;
    ShapedLetter& letter = into.emplace_back();
    letter.face = run.face;
    letter.glyph = infos[i].codepoint;
    letter.x = length(positions[i].x_offset);
    letter.y = length(positions[i].y_offset);
    letter.advance = length(positions[i].x_advance);
    letter.level = static_cast<uint8_t>(run.level);
    letter.isBlank = IsBlank(letters[infos[i].cluster]);
    if (next != infos[i].cluster) {
      letter.breakAfter =
          breaks[next - 1] == LINEBREAK_NOBREAK ? ShapedLetter::Break::InWord : ShapedLetter::Break::Allowed;
    }
  }
  hb_buffer_destroy(buffer);
}

/// Tells for each letter whether a line may end behind it, in the library's numbers.
std::vector<char> BreaksOf(std::u32string letters, const std::string& language) {
  [[maybe_unused]] static const bool isReady = (init_linebreak(), true);  // without it, Chinese takes long
  // The library is older than emoji, and even ends the program at some. Lines break at them as at Chinese letters.
  std::ranges::replace_if(letters, [](char32_t letter) { return letter >= 0x1F000 || letter == 0xFFFF; }, U'中');
  std::vector<char> breaks(letters.size());
  set_linebreaks_utf32(
      reinterpret_cast<const utf32_t*>(letters.data()), letters.size(), language.c_str(), breaks.data());
  return breaks;
}

ShapedText::Paragraph ShapeParagraph(const std::u32string& letters, const Font::Face& font,
                                     const std::string& language) {
  const std::vector<char> breaks = BreaksOf(letters, language);
  ShapedText::Paragraph paragraph;
  for (const Run& run : RunsOf(letters, font, language)) Shape(run, letters, language, breaks, paragraph);
  return paragraph;
}

}  // namespace

ShapedText::ShapedText(std::string_view given, const Font::Face& font, const ShapedText* before)
    : text(given), _font(&font), _letters(1) {
  std::u32string all;
  while (!given.empty()) {
    const char32_t letter = Unicode::Next(given);
    if (letter == '\r' && given.starts_with('\n')) continue;
    if (letter == '\n' || letter == '\r') _letters.emplace_back();
    else _letters.back() += letter;
    all += letter;
  }
  _language = LanguageOf(all);

  std::unordered_map<std::u32string_view, std::shared_ptr<const Paragraph>> known;
  if (before && before->_font == _font && before->_language == _language) {
    for (size_t i = 0; i < before->_letters.size(); ++i) known.emplace(before->_letters[i], before->paragraphs[i]);
  }
  for (const std::u32string& letters : _letters) {
    auto& paragraph = known[letters];
    if (!paragraph) paragraph = std::make_shared<const Paragraph>(ShapeParagraph(letters, font, _language));
    paragraphs.push_back(paragraph);
  }
}

void ShapedText::OrderForDisplay(std::span<ShapedLetter> line) {
  uint8_t highest = 0;
  for (const ShapedLetter& letter : line) highest = std::max(highest, letter.level);
  // Turning the letters of each level, and of all that are nested in it, leaves numbers in Arabic as they are.
  for (uint8_t level = highest; level > 0; --level) {
    const auto isWithin = [&](const ShapedLetter& letter) { return letter.level >= level; };
    for (auto begin = line.begin(); begin != line.end();) {
      begin = std::find_if(begin, line.end(), isWithin);
      const auto end = std::find_if_not(begin, line.end(), isWithin);
      std::reverse(begin, end);
      begin = end;
    }
  }
}

}  // namespace Engine
