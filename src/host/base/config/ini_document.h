#pragma once

#include <memory>

#include "engine/core/dictionary.h"
#include "engine/core/text.h"

namespace Lumora::Corla {

/// Sections of keys with their values:
///
///     ; a comment, also behind a value
///     [app]
///     project_code = ue
///
/// Names are case-sensitive, and each may appear only once.
struct IniDocument {
  using Section = Engine::Dictionary<Engine::Text, Engine::Text>;

  Section global;  ///< What stands before the first section.
  Engine::Dictionary<Engine::Text, Section> sections;

  /// A `FormatException` that names the first line that is wrong.
  static std::shared_ptr<IniDocument> Parse(std::string_view text);
};

}  // namespace Lumora::Corla
