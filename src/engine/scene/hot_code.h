#pragma once

#include <map>
#include <mutex>

#include "engine/scene/remembered_members.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// The code of a game, as the host sees it that works for it. What a game makes, keeps, registers or sets belongs to its
/// code and goes with it. Games may run beside each other and end in any order, so there are two ways to take back what
/// they change:
/// - A value with a getter and a setter is a property. The type table finds out who sets it, and `Remember` does the rest.
///   That holds for static members, and for those of classes that are marked `REFLECT(Shared)`, because all share their
///   objects.
/// - What is kept by keys, or replaced as a whole, is a `Layered` value (`engine/scene/layered.h`).
///
/// Whoever keeps a list for games notes for whom:
///
///     struct Listener { Text name; std::shared_ptr<HotCode> owner = HotCode::Calling(); };
///     std::erase_if(listeners, [](const Listener& each) { return HotCode::HasLeft(each.owner); });
///
/// What has to be done when a game ends is left to `AtEndOfCaller`. It is for actions, such as closing or unloading
/// something, and never for putting an old value back, since another game may have set a new one:
///
///     HotCode::AtEndOfCaller([bundle] { bundle->Unload(); });
///
/// Any thread may use this class.
class HotCode : public std::enable_shared_from_this<HotCode> {
 public:
  /// The code whose call this thread carries out. None while the host works for itself.
  static std::shared_ptr<HotCode> Calling();
  /// Whether what belongs to this owner doesn't count any more. None is the host, which stays.
  static bool HasLeft(const std::shared_ptr<HotCode>& owner) { return owner && owner->_hasLeft; }

  /// While one lives, the thread works for the host itself, whoever has called it, and with the host's own services.
  class HostWork {
   public:
    static bool IsGoingOn() { return _depth > 0; }
    HostWork() { ++_depth; }
    HostWork(const HostWork&) = delete;
    ~HostWork() { --_depth; }

   private:
    friend HotCode;
    static thread_local int _depth;
  };

  /// Has the object destroyed when the game ends.
  void Own(const Ref<Object>& object);
  bool Owns(const Ref<Object>& object);  ///< Whether the object, or one above it, is the game's.
  /// Has `action` called when the game ends, on the main thread. What was added last comes first.
  void AtEnd(Action<> action);
  /// The same for the game that calls. What the host does for itself never ends.
  static void AtEndOfCaller(Action<> action) {
    if (const auto game = Calling()) game->AtEnd(std::move(action));
  }
  /// Comes before the game changes a member of the host. Its value comes back when the game ends, unless the host has
  /// changed the member itself since the game was left.
  void Remember(HostMember member) { RememberedMembers::Add(*this, std::move(member)); }

  /// Makes this the code of the main sub-app. What that sets in the host holds for the whole app, as long as nothing but
  /// data is needed for it.
  void SetMain() { _isMain = true; }
  bool IsMain() const { return _isMain; }

  /// From now on, nothing that the game has installed counts. Its code may still run for a while. For the main thread.
  void Leave();
  /// Takes everything away that belongs to the game. Its code should still be able to run, since the objects get their
  /// last callbacks. Errors are logged. On another thread than the main one, this only begins the end.
  void End();

  /// For the interpreter: tells whose code runs on the calling thread.
  static void SetSource(std::shared_ptr<HotCode> (*calling)());

 private:
  std::atomic<bool> _hasLeft = false;
  std::atomic<bool> _isMain = false;
  std::mutex _mutex;
  std::map<int32_t, Ref<Object>> _objects;  // by their ids, so the oldest come first
  size_t _pruneAt = 64;
  std::vector<Action<>> _atEnd;
};

}  // namespace Engine
