#pragma once

#include "engine/ui/font_face.h"

namespace Engine {

/// The fonts that are installed, for what a label's own font lacks. The choice depends on the letter and the language of
/// its text, but neither on the machine's language nor on what was shown before.
class SystemFonts {
 public:
  /// Stands for a language where emoji are wanted in their colours.
  static constexpr std::string_view kEmoji = "und-zsye";

  /// The best font for a letter, which may have accents behind it; null when none has it. `language` is a tag such as
  /// "zh-cn": Chinese and Japanese write many of the letters that they share in different forms.
  static std::shared_ptr<const Font::Face> Find(std::u32string_view letter, std::string_view language);
};

}  // namespace Engine
