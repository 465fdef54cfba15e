#include "packer/paths.h"

#include <filesystem>

#include <hb.h>

#include "engine/core/unicode.h"

namespace Packer {
namespace {

std::string Decoded(std::string_view uri) {
  std::string text;
  for (size_t i = 0; i < uri.size(); ++i) {
    const bool isCoded = uri[i] == '%' && i + 2 < uri.size() && std::isxdigit(static_cast<unsigned char>(uri[i + 1])) &&
                         std::isxdigit(static_cast<unsigned char>(uri[i + 2]));
    text += isCoded ? static_cast<char>(std::stoi(std::string(uri.substr(i + 1, 2)), nullptr, 16)) : uri[i];
    if (isCoded) i += 2;
  }
  return text;
}

}  // namespace

std::string Composed(std::string_view name) {
  std::u32string letters;
  while (!name.empty()) {
    const char32_t next = Engine::Unicode::Next(name);
    hb_codepoint_t both = 0;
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
  if (!path.starts_with(kLanguages) || end == path.npos) return path;
  return path.substr(kLanguages.size(), end - kLanguages.size()) + "_" + path.substr(end + 1);
}

std::string PathBeside(const std::string& model, std::string_view uri) {
  return Composed((std::filesystem::path(model).parent_path() / Decoded(uri)).lexically_normal().string());
}

}  // namespace Packer
