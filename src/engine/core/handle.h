#pragma once

#include <memory>

namespace Engine {

template <auto Free>
struct FreedBy {
  void operator()(auto* object) const noexcept { Free(object); }
};

/// Owns what a C library gives out: `Handle<zip_t, zip_discard> archive(zip_open(...));`
template <class T, auto Free>
using Handle = std::unique_ptr<T, FreedBy<Free>>;

}  // namespace Engine
