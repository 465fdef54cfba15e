#pragma once

#include <memory>
#include <vector>

#include "engine/hot/adaptor.h"
#include "engine/hot/heap/heap.h"

namespace Engine::Hot {

/// A hot object in the host's hands: what a `Value` of a described class points to.
///
/// It and the objects that stand for it in C++ share one count of owners, so the hot object lives while the host holds any
/// of them: the first adaptor object owns the instance, which owns the others.
struct Instance final : Peer, IImplementation {
  struct Face {
    const TypeInfo* type;
    void* whole;
    std::shared_ptr<ObjectHandle> engineObject;  ///< Null unless it is one.
    bool isOfScene = false;                      ///< As in `ownership.h`.
  };

  Value Itself() const;
  Value As(const Face& face) const;
  /// Where there are several adaptor objects, only the instance itself is all that they are. An engine object is known by
  /// its handle, whatever else it is.
  Value HostSide() const { return hasMainFace ? As(faces[0]) : Itself(); }

  Value Original() const override { return Itself(); }
  bool IsAlive() const override;
  Value Call(const MethodInfo& method, std::span<Value> arguments) const override;

  /// The part of its adaptor objects that is a `type` of the host, or null. Needs no lock.
  static void* Facet(void* instance, const TypeInfo& type);
  /// The hot object, for who holds the domain's lock; `ObjectDisposedException` when there is none any more.
  Object& Target() const;

  std::shared_ptr<Runtime> runtime;
  std::weak_ptr<Instance> self;
  const TypeInfo* type = nullptr;
  std::vector<Face> faces;  ///< One for each object that stands for it, adaptor objects first.
  bool hasMainFace = false;
  bool isInLastCallback = false;  ///< The engine object is destroyed already, and can still use its own members.
  std::vector<std::shared_ptr<IStandIn>> further;
  ErrorPtr hostError;
};

}  // namespace Engine::Hot
