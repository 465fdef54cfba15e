#include "engine/hot/runtime.h"

#include "engine/scene/hot_code.h"

extern "C" const char kHotLibraryBegin[], kHotLibraryEnd[];

namespace Engine::Hot {
namespace {

/// Read once for all domains.
const std::shared_ptr<const Cil::Image>& Library() {
  static const auto& image = *new auto(Cil::Image::Read({kHotLibraryBegin, kHotLibraryEnd}));
  return image;
}

std::shared_ptr<HotCode> CallingCode() {
  const Runtime* runtime = Entered::Innermost();
  return runtime ? runtime->guest : nullptr;
}
[[maybe_unused]] const bool tellsWhoCalls = (HotCode::SetSource(&CallingCode), true);

}  // namespace

Runtime::Runtime(Options given) : options(std::move(given)), guest(std::make_shared<HotCode>()), threads(*this) {
  heap = std::make_unique<Heap>(*this, options.heapLimit);
  guests = std::make_unique<Guests>(*this);
  border = std::make_unique<Border>(*this);
  loader = std::make_unique<Loader>(*this, Library());
}

Runtime::~Runtime() { Release(); }

void Runtime::Abort() {
  attention = true;
  throw Aborted();
}

void Runtime::Release() {
  isDisposed = true;
  heap.reset();
  _parts.clear();
  guests.reset();
  border.reset();
  loader.reset();
}

}  // namespace Engine::Hot
