#pragma once

#include "host/diagnostics/panel/bound_control.h"

namespace Lumora::Nimbra::Debugging {

/// The controls that the panel has by itself.
std::vector<OptionControls::Kind> StandardControls();

/// A row's title at the left, and the place for what shows and changes the value at the right.
struct RowParts {
  Engine::Ref<Engine::Label> title;
  Widgets::Widget content;
};
RowParts AddRowParts(const Widgets::Widget& row, const Engine::Text& title);
Engine::Ref<Engine::Button> AddRowButton(const Widgets::Widget& parent, const Engine::Text& name,
                                         const Engine::Text& caption, Engine::Action<> onClick);

}  // namespace Lumora::Nimbra::Debugging
