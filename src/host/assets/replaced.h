#pragma once

#include <string>
#include <string_view>

namespace Lumora::Nimbra::Assets {

/// Gives the text with `by` in place of every occurrence of `part`.
inline std::string Replaced(std::string_view text, std::string_view part, std::string_view by) {
  std::string result;
  for (size_t found; (found = text.find(part)) != text.npos; text.remove_prefix(found + part.size())) {
    result.append(text.substr(0, found)).append(by);
  }
  return result.append(text);
}

}  // namespace Lumora::Nimbra::Assets
