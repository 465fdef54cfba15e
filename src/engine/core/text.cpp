/*
 * Makes and frees the blocks that texts share: count and length, then the characters and a
 * terminating zero, all in one allocation.
 */
#include "engine/core/text.h"

#include <cstdlib>
#include <cstring>
#include <new>

#include "engine/core/arena.h"
#include "engine/core/unicode.h"

namespace Engine {

Text::Text(std::string_view utf8) : _block(Allocate(utf8.size())) {
  // An empty view may have a null pointer, which `memcpy` doesn't allow even for no bytes.
  if (!utf8.empty()) std::memcpy(Chars(), utf8.data(), utf8.size());
}

Text::Text(std::string_view utf8, Arena& arena) {
  if (utf8.size() > UINT32_MAX - 16) throw std::bad_alloc();
  void* memory = arena.Allocate(sizeof(Block) + utf8.size() + 1);
  // The flag shares the number with the count of 1 and outlasts its changes, so `Free` can still
  // tell where the block came from.
  _block = new (memory) Block{1 | kInArena, static_cast<uint32_t>(utf8.size())};
  if (!utf8.empty()) std::memcpy(Chars(), utf8.data(), utf8.size());
  Chars()[utf8.size()] = 0;
}

Text::Text(const char* utf8) {
  // For null, `_block` stays null: absent, not empty.
  if (utf8) *this = Text(std::string_view(utf8));
}

bool Text::IsBlank() const noexcept { return Unicode::Trim(View()).empty(); }

Text::Block* Text::Allocate(size_t length) {
  if (length > UINT32_MAX - 16) throw std::bad_alloc();
  void* memory = std::malloc(sizeof(Block) + length + 1);
  if (!memory) throw std::bad_alloc();
  Block* block = new (memory) Block{1, static_cast<uint32_t>(length)};
  reinterpret_cast<char*>(block + 1)[length] = 0;
  return block;
}

void Text::Free(Block* block) noexcept {
  if (block->references.load(std::memory_order_relaxed) & kInArena) Arena::Free(block);
  else std::free(block);
}

}  // namespace Engine

fmt::appender fmt::formatter<Engine::Text>::format(const Engine::Text& text, format_context& context) const {
  return formatter<std::string_view>::format(text.View(), context);
}
