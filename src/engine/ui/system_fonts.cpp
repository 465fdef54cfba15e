#include "engine/ui/system_fonts.h"

#include <fontconfig/fontconfig.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/files/files.h"

namespace Engine {
namespace {

/// All fonts, the best for a language first, and those that were chosen for its letters.
struct FontsOfLanguage {
  FcFontSet* fonts = nullptr;
  std::map<std::u32string, std::shared_ptr<const Font::Face>> chosen;
};

/// Tablets have fonts, but nothing that tells this library where. It notes what it has read in the app's cache, because
/// reading all fonts takes long.
FcConfig* Configure() {
  FcConfig* const systems = FcInitLoadConfigAndFonts();
  const FcFontSet* const found = FcConfigGetFonts(systems, FcSetSystem);
  if (found && found->nfont > 0) return systems;
  FcConfig* const own = FcConfigCreate();
  const std::string text = fmt::format(
      "<fontconfig><dir>/system/fonts</dir><dir>/usr/share/fonts</dir><cachedir>{}/fonts</cachedir></fontconfig>",
      App::TemporaryCachePath());
  FcConfigParseAndLoadFromMemory(own, reinterpret_cast<const FcChar8*>(text.c_str()), FcTrue);
  FcConfigBuildFonts(own);
  return own;
}

FcFontSet* Sort(std::string_view language) {
  static FcConfig* const config = Configure();
  FcPattern* pattern = FcPatternCreate();
  const auto add = [&](const char* key, std::string_view value) {
    FcPatternAddString(pattern, key, reinterpret_cast<const FcChar8*>(std::string(value).c_str()));
  };
  // Those that come with this project's tools are named first, so that texts look alike wherever an author works.
  add(FC_FAMILY, "DejaVu Sans");
  if (language == "zh-cn") add(FC_FAMILY, "Droid Sans Fallback");
  add(FC_FAMILY, "sans-serif");
  if (language == SystemFonts::kEmoji) FcPatternAddBool(pattern, FC_COLOR, FcTrue);
  add(FC_LANG, language);
  FcConfigSubstitute(config, pattern, FcMatchPattern);
  FcDefaultSubstitute(pattern);
  FcResult result = FcResultNoMatch;
  FcFontSet* fonts = FcFontSort(config, pattern, FcFalse, nullptr, &result);
  FcPatternDestroy(pattern);
  return fonts ? fonts : FcFontSetCreate();
}

FontsOfLanguage& For(std::string_view language) {
  static auto& known = *new std::map<std::string, FontsOfLanguage, std::less<>>();
  const auto found = known.find(language);
  return found != known.end() ? found->second : known.try_emplace(std::string(language), Sort(language)).first->second;
}

/// None when the file can't be used.
std::shared_ptr<const Font::Face> Open(const FcPattern* font) {
  static auto& opened = *new std::map<std::pair<std::string, int>, std::shared_ptr<const Font::Face>>();
  FcChar8* file = nullptr;
  int index = 0;
  if (FcPatternGetString(font, FC_FILE, 0, &file) != FcResultMatch) return nullptr;
  FcPatternGetInteger(font, FC_INDEX, 0, &index);
  const auto [entry, isNew] = opened.try_emplace({reinterpret_cast<const char*>(file), index});
  if (isNew) {
    const std::string& path = entry->first.first;
    try {
      entry->second = std::make_shared<Font::Face>(Files::ReadAll(path), index);
    } catch (const Exception& error) {
      Console::Warning(fmt::format("The font {} can't be used. {}", path, error.Message()));
    }
  }
  return entry->second;
}

}  // namespace

std::shared_ptr<const Font::Face> SystemFonts::Find(std::u32string_view letter, std::string_view language) {
  FontsOfLanguage& of = For(language);
  const auto [entry, isNew] = of.chosen.try_emplace(std::u32string(letter));
  for (int i = 0; isNew && i < of.fonts->nfont; ++i) {
    FcCharSet* letters = nullptr;
    const FcPattern* font = of.fonts->fonts[i];
    if (FcPatternGetCharSet(font, FC_CHARSET, 0, &letters) != FcResultMatch) continue;
    if (!FcCharSetHasChar(letters, letter.front())) continue;
    const std::shared_ptr<const Font::Face> face = Open(font);
    if (!face || !face->Has(letter)) continue;
    entry->second = face;
    break;
  }
  return entry->second;
}

}  // namespace Engine
