/*
 * Brings the names of files into the forms by which scenes, code and models refer to them, working
 * on text alone without a look at the disk.
 */
#include "packer/paths.h"

#include <filesystem>

#include <hb.h>

#include "engine/core/unicode.h"
#include "engine/web/url.h"

namespace Packer {

std::string Composed(std::string_view name) {
  std::u32string letters;
  while (!name.empty()) {
    const char32_t next = Engine::Unicode::Next(name);
    hb_codepoint_t both = 0;
    // Joining with the last letter kept, not the last one read, folds several accents in a row:
    // U+0065, U+0302, U+0301 become U+00EA, then U+1EBF.
    if (!letters.empty() && hb_unicode_compose(hb_unicode_funcs_get_default(), letters.back(), next, &both))
      letters.back() = both;
    else letters.push_back(next);
  }
  std::string composed;
  for (const char32_t letter : letters) Engine::Unicode::Append(composed, letter);
  return composed;
}

std::string KeyOf(const std::string& path) {
  const size_t end = path.find('/', kLanguages.size());
  // A file right in "languages/" has no second slash and keeps its path. "languages/en/ui/a.png"
  // has one at 12 and becomes "en_ui/a.png".
  if (!path.starts_with(kLanguages) || end == path.npos) return path;
  return path.substr(kLanguages.size(), end - kLanguages.size()) + "_" + path.substr(end + 1);
}

std::string PathBeside(const std::string& model, std::string_view uri) {
  return Composed(
      (std::filesystem::path(model).parent_path() / Engine::Url::Unescape(uri)).lexically_normal().string());
}

}  // namespace Packer
