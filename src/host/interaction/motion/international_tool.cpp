#include "host/interaction/motion/international_tool.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void InternationalTool::ArabicMultiLine(const Ref<Label>& label, const Text& fixedStr) {
  SplitStringToMultiLine(label, fixedStr, label);
}

void InternationalTool::SplitStringToMultiLine(const Ref<Label>& label, const Text& str, const Ref<Label>& settings) {
  if (str.IsEmpty()) return;
  const std::string_view text = str;
  const float width = label->GetRectangle()->GetRect().width;
  const auto widthOf = [&](std::string_view part) { return settings->Measure(Text(part)).x; };
  if (widthOf(text) <= width) return label->SetText(str);

  std::vector<size_t> words{0};  // where each begins
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == ' ') words.push_back(i + 1);
  }
  // Each line takes as many words from the end of what is left as fit, but at least one. All of them don't fit.
  std::string lines;
  size_t left = words.size(), end = text.size();
  for (size_t start = left > 1 ? 1 : 0; left > 0; start = 0) {
    const auto line = [&] { return text.substr(words[start], end - words[start]); };
    while (start + 1 < left && widthOf(line()) >= width) ++start;
    lines += line();
    if (start > 0) lines += '\n';
    left = start;
    if (start > 0) end = words[start] - 1;
  }
  label->SetText(lines);
}

}  // namespace Lumora::Nimbra::Interaction
