#pragma once

#include <string_view>

namespace Engine {

/// The name of a property that lists and dictionaries of hot code have beside those of their classes. It is all that one
/// holds, as an array or a plain dictionary, and JSON writes and reads them by it. An array with several dimensions holds
/// arrays of arrays; its size is fixed, so setting its content gives another one. A GUID has this property, too, and holds
/// a text.
constexpr std::string_view kContents = "<contents>";

}  // namespace Engine
