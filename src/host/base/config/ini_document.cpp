/*
 * Parses ini text line by line into sections and stops with an exception at the first bad line.
 * Keys go to the global section until a header makes its own section the current one.
 */
#include "host/base/config/ini_document.h"

#include "engine/core/unicode.h"

namespace Lumora::Corla {

using namespace Engine;

std::shared_ptr<IniDocument> IniDocument::Parse(std::string_view text) {
  auto document = std::make_shared<IniDocument>();
  Section* section = &document->global;
  int number = 0;
  for (const Text& whole : Unicode::SplitLines(text)) {
    ++number;
    // Everything from the first semicolon on is cut, so a value can't contain one: "a = b;c"
    // stores "b".
    const std::string_view line = Unicode::Trim(whole.View().substr(0, whole.View().find(';')));
    if (line.empty()) continue;
    auto require = [number](bool condition, std::string_view problem) {
      if (!condition) throw FormatException(fmt::format("Line {}: {}", number, problem));
    };

    // The first closing bracket must end the line. "[a]b=1" is therefore no header but the key
    // "[a]b" with the value "1".
    if (line.front() == '[' && line.find(']') == line.size() - 1) {
      const std::string_view name = Unicode::Trim(line.substr(1, line.size() - 2));
      require(!name.empty(), "the section has no name");
      require(document->sections.Add(name, {}), "there is a section of this name already");
      section = document->sections.Find(name);
      continue;
    }
    const size_t equals = line.find('=');
    require(equals != line.npos, "neither a section nor a key with its value");
    // Only the first equals sign splits: "a = b = c" stores "b = c".
    const std::string_view key = Unicode::Trim(line.substr(0, equals));
    require(!key.empty(), "the value has no key");
    require(section->Add(key, Unicode::Trim(line.substr(equals + 1))), "the section has this key already");
  }
  return document;
}

}  // namespace Lumora::Corla
