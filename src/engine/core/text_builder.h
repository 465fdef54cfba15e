#pragma once

#include <cstring>

#include "engine/core/text.h"

namespace Engine {

/// Lets a long text grow where it will stay: `Take` copies nothing.
///
///     TextBuilder out;
///     out += "x = ";
///     out.SetEnd(std::to_chars(out.Reserve(20), ...).ptr);
///     return out.Take();
class TextBuilder {
 public:
  TextBuilder() = default;
  ~TextBuilder();
  TextBuilder(const TextBuilder&) = delete;

  /// Where the text goes on, with room for `count` bytes.
  char* Reserve(size_t count) {
    if (count > static_cast<size_t>(_limit - _end)) Grow(count);
    return _end;
  }
  void SetEnd(char* end) noexcept { _end = end; }
  char& Last() noexcept { return _end[-1]; }

  TextBuilder& operator+=(char c) {
    *Reserve(1) = c;
    ++_end;
    return *this;
  }
  TextBuilder& operator+=(std::string_view text) {
    if (!text.empty()) std::memcpy(Reserve(text.size()), text.data(), text.size());
    _end += text.size();
    return *this;
  }

  Text Take();  ///< Leaves an empty builder.

 private:
  void Grow(size_t count);

  Text::Block* _block = nullptr;
  char* _end = nullptr;
  char* _limit = nullptr;
};

}  // namespace Engine
