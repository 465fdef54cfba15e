#pragma once

#include <atomic>
#include <compare>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include <fmt/format.h>

namespace Engine {

class Arena;
class TextBuilder;

/// Immutable, shared text in UTF-8 that knows the difference between *absent* and *empty*.
///
///     Text name = region.Find("name");     // absent when there is none
///     if (name == nullptr) name = "";      // empty is a value like any other
///
/// Copies share one block, so passing by value is cheap. A surrogate that stands alone keeps its three-byte
/// form, so everything that a UTF-16 source held survives. Functions that can't take absent text ask for a
/// `std::string_view`; absent text converts to an empty one.
class Text {
 public:
  Text() noexcept = default;
  Text(std::nullptr_t) noexcept {}
  Text(const char* utf8);  ///< A null pointer gives absent text.
  Text(std::string_view utf8);
  Text(const std::string& utf8) : Text(std::string_view(utf8)) {}
  Text(std::string_view utf8, Arena& arena);  ///< Makes a text in an arena, for making many at once.

  Text(const Text& other) noexcept : _block(other._block) { Retain(); }
  Text(Text&& other) noexcept : _block(other._block) { other._block = nullptr; }
  Text& operator=(Text other) noexcept {
    std::swap(_block, other._block);
    return *this;
  }
  ~Text() { Release(); }

  bool IsEmpty() const noexcept { return !_block || _block->length == 0; }  ///< Whether the text is empty or absent.
  bool IsBlank() const noexcept;  ///< Whether the text is absent, empty, or only white space.
  size_t Length() const noexcept { return _block ? _block->length : 0; }  ///< The length in bytes of UTF-8.

  std::string_view View() const noexcept {
    return _block ? std::string_view(Chars(), _block->length) : std::string_view();
  }
  operator std::string_view() const noexcept { return View(); }
  const char* CString() const noexcept { return _block ? Chars() : ""; }
  std::string String() const { return std::string(View()); }

  /// Compares the contents. Absent text only equals absent text.
  friend bool operator==(const Text& a, const Text& b) noexcept {
    return a._block == b._block || (a._block && b._block && a.View() == b.View());
  }
  friend bool operator==(const Text& a, std::nullptr_t) noexcept { return !a._block; }
  friend bool operator==(const Text& a, std::string_view b) noexcept { return a._block && a.View() == b; }
  friend bool operator==(const Text& a, const std::string& b) noexcept { return a == std::string_view(b); }
  friend bool operator==(const Text& a, const char* b) noexcept { return b ? a == std::string_view(b) : !a._block; }
  /// Compares by the values of the bytes. Absent text comes first.
  friend std::strong_ordering operator<=>(const Text& a, const Text& b) noexcept {
    if (!a._block || !b._block) return (a._block != nullptr) <=> (b._block != nullptr);
    return a.View().compare(b.View()) <=> 0;
  }

  /// A copy that is made without an atomic operation, for texts that no other thread knows yet.
  Text CopyUnseen() const noexcept {
    Text copy;
    copy._block = _block;
    if (_block)
      _block->references.store(_block->references.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed);
    return copy;
  }

  /// Reserves a text of `length` bytes and lets `fill(char*)` write them: one allocation, no copy.
  template <class Fill>
  static Text Make(size_t length, Fill&& fill) {
    Text text;
    text._block = Allocate(length);
    fill(text.Chars());
    return text;
  }

 private:
  friend TextBuilder;
  struct Block {
    std::atomic<uint32_t> references;  // the highest bit says that the block lies in an arena
    uint32_t length;
  };
  static constexpr uint32_t kInArena = uint32_t{1} << 31;

  static Block* Allocate(size_t length);  // one reference, a terminating zero, characters not written yet
  static void Free(Block* block) noexcept;
  char* Chars() const noexcept { return reinterpret_cast<char*>(_block + 1); }
  void Retain() const noexcept {
    if (_block) _block->references.fetch_add(1, std::memory_order_relaxed);
  }
  void Release() noexcept {
    if (!_block) return;
    auto isLast = [](uint32_t references) { return (references & ~kInArena) == 1; };
    // The only owner needs no atomic subtraction, because nobody else can add a reference.
    if (isLast(_block->references.load(std::memory_order_acquire)) ||
        isLast(_block->references.fetch_sub(1, std::memory_order_acq_rel))) {
      Free(_block);
    }
  }

  Block* _block = nullptr;
};

inline std::string operator+(const Text& a, const Text& b) { return a.String().append(b.View()); }
inline std::string operator+(const Text& a, const char* b) { return a.String().append(b); }
inline std::string operator+(const char* a, const Text& b) { return std::string(a).append(b.View()); }
inline std::string operator+(std::string a, const Text& b) { return a.append(b.View()); }

}  // namespace Engine

template <>
struct std::hash<Engine::Text> {
  using is_transparent = void;
  size_t operator()(std::string_view text) const noexcept { return std::hash<std::string_view>()(text); }
  size_t operator()(const Engine::Text& text) const noexcept { return (*this)(text.View()); }
  size_t operator()(const char* text) const noexcept { return (*this)(std::string_view(text)); }
};

template <>
struct fmt::formatter<Engine::Text> : fmt::formatter<std::string_view> {
  appender format(const Engine::Text& text, format_context& context) const;
};
