/*
 * Grows one `malloc` block that leaves space for the `Text` header in front of the characters, so
 * `Take` can make that same block the `Text`. The destructor frees what wasn't taken.
 */
#include "engine/core/text_builder.h"

#include <algorithm>
#include <cstdlib>
#include <new>

namespace Engine {

TextBuilder::~TextBuilder() { std::free(_block); }

void TextBuilder::Grow(size_t count) {
  size_t length = _block ? static_cast<size_t>(_end - reinterpret_cast<char*>(_block + 1)) : 0;
  // The first block has at least 256 bytes, header included; later ones have room for twice the
  // text. The byte past `_limit` is kept for the zero that `Take` writes.
  size_t room = std::max(length + count, std::max<size_t>(length * 2, 256 - sizeof(Text::Block) - 1));
  void* memory = std::realloc(static_cast<void*>(_block), sizeof(Text::Block) + room + 1);
  if (!memory) throw std::bad_alloc();
  _block = static_cast<Text::Block*>(memory);
  char* start = reinterpret_cast<char*>(_block + 1);
  _end = start + length;
  _limit = start + room;
}

Text TextBuilder::Take() {
  if (!_block) return "";
  size_t length = static_cast<size_t>(_end - reinterpret_cast<char*>(_block + 1));
  if (length > UINT32_MAX - 16) throw std::bad_alloc();
  *_end = 0;
  // The unused end of a long text is memory that was never touched, which costs less than giving it back.
  if (length < 1 << 16) {
    void* memory = std::realloc(static_cast<void*>(_block), sizeof(Text::Block) + length + 1);
    if (memory) _block = static_cast<Text::Block*>(memory);
  }
  Text text;
  text._block = new (_block) Text::Block{1, static_cast<uint32_t>(length)};
  _block = nullptr;
  _end = _limit = nullptr;
  return text;
}

}  // namespace Engine
