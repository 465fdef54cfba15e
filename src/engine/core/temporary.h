/*
 * Holds one value of a type known only by its `Storage`, inside itself when it is small and on the
 * heap otherwise.
 */
#pragma once

#include <new>

#include "engine/core/value.h"

namespace Engine {

/// Room for a value of a storage that is only known at run time.
class Temporary {
 public:
  Temporary() = default;
  Temporary(const Temporary&) = delete;
  ~Temporary() {
    // `_filled` is set only after construction, so reserved room without a value is freed but not
    // destroyed.
    if (_filled) _filled->destroy(_place);
    if (_place && _place != _inside) operator delete(_place, std::align_val_t(_alignment));
  }

  void* Reserve(const Storage& storage) {
    _alignment = storage.alignment;
    // With ordinary alignment, 64 bytes still fit inside; 65 go to the heap.
    bool fits = storage.size <= sizeof _inside && _alignment <= alignof(std::max_align_t);
    return _place = fits ? _inside : operator new(storage.size, std::align_val_t(_alignment));
  }
  void SetFilled(const Storage& storage) { _filled = &storage; }
  void FillDefault(const Storage& storage) {
    if (!storage.construct || !storage.store)
      throw NotSupportedException("Values of this type can't be passed by copy.");
    storage.construct(Reserve(storage));
    SetFilled(storage);
  }
  void Fill(const Storage& storage, const Value& value) {
    // `store` writes to a value that exists already, so a default one is built first.
    FillDefault(storage);
    storage.store(_place, value);
  }
  void* Place() const { return _place; }

 private:
  const Storage* _filled = nullptr;
  void* _place = nullptr;
  size_t _alignment = 0;
  alignas(std::max_align_t) std::byte _inside[64];
};

}  // namespace Engine
