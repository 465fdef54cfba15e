#pragma once

#include "engine/ui/label.h"

namespace Lumora::Nimbra::Interaction {

/// Wraps text that is written from right to left and stored in the order in which it is shown, as Arabic is here.
class InternationalTool {
  REFLECT()
 public:
  /// Shows a text in as many lines as it takes. The end of the text is in the first line, where reading begins.
  static void ArabicMultiLine(const Engine::Ref<Engine::Label>& label, const Engine::Text& fixedStr);
  /// The same, measured with the font, size and style of another label.
  static void SplitStringToMultiLine(const Engine::Ref<Engine::Label>& label, const Engine::Text& str,
                                     const Engine::Ref<Engine::Label>& settings);
};

}  // namespace Lumora::Nimbra::Interaction
