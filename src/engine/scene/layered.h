#pragma once

#include "engine/scene/hot_code.h"

namespace Engine {

/// A value that games may replace, or take away, for as long as they are here. The host and each game have a layer of
/// their own. What the host sets lies at the bottom, and of the games the last one that has set something counts.
///
///     Layered<std::shared_ptr<ILoader>> loader;
///     loader.Set(usual);         // the host
///     loader.Set(nullptr);       // a game: there is no loader until it ends
///
/// A default value stands for none. Any thread may use it.
template <class T>
class Layered {
 public:
  Layered() = default;
  explicit Layered(T usual) : _layers{{std::move(usual), nullptr}} {}

  void Set(T value) {
    auto owner = HotCode::Calling();
    if (std::is_same_v<T, Text> && owner && owner->IsMain()) owner = nullptr;  // mere data holds for the whole app
    std::vector<Layer> before;  // what goes is destroyed without the lock, because that may lead back here
    std::lock_guard lock(_mutex);
    before.swap(_layers);
    for (Layer& layer : before) {
      if (layer.owner != owner && !HotCode::HasLeft(layer.owner)) _layers.push_back(std::move(layer));
    }
    _layers.insert(owner ? _layers.end() : _layers.begin(), {std::move(value), owner});
  }

  T Get() const {
    if (HotCode::HostWork::IsGoingOn()) return OfHost();
    std::lock_guard lock(_mutex);
    for (size_t i = _layers.size(); i-- > 0;) {
      if (!HotCode::HasLeft(_layers[i].owner)) return _layers[i].value;
    }
    return {};
  }
  /// What the host itself has set, for those who keep what they get.
  T OfHost() const {
    std::lock_guard lock(_mutex);
    return _layers.empty() || _layers.front().owner ? T() : _layers.front().value;
  }
  /// Whether neither the host nor a game that is here has a value for it.
  bool IsUnused() const {
    std::lock_guard lock(_mutex);
    return std::ranges::all_of(
        _layers, [](const Layer& layer) { return HotCode::HasLeft(layer.owner) || layer.value == T(); });
  }

 private:
  struct Layer {
    T value;
    std::shared_ptr<HotCode> owner;  // none for the host's
  };

  mutable std::mutex _mutex;
  std::vector<Layer> _layers;
};

}  // namespace Engine
