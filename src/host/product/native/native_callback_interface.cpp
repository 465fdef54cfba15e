/*
 * Routes shell events to handlers that are found by key and filtered by type. A JSON message is
 * parsed and checked first, while the compatible entry hands over its parts directly; both end in
 * `Tell`, which walks the key's list. All state sits in one shared registry. While an event is
 * running, additions and removals of single handlers wait there until the outermost event ends, so
 * that a list keeps its order and size during a walk.
 */
#include "host/product/native/native_callback_interface.h"

#include <limits>

#include "host/base/json/lm_json.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using namespace Corla;
using Pivra::Log;
using Handler = NativeCallbackInterface::Handler;
using DataBody = NativeCallbackInterface::NativeCallbackDataBody;

namespace {

struct Entry {
  Text type;  // absent: for events of every type
  Handler handler;
};
struct Change {
  Text key;
  Entry entry;
};
using Entries = std::vector<Entry>;

/// An event keeps the list that it walks, so that a key may be dropped under it.
struct Registry {
  Dictionary<Text, std::shared_ptr<Entries>> handlers;
  uint8_t invokeNumber = 0;  // events that are being told, one inside the other
  std::vector<Change> toAdd;
  std::vector<Change> toRemove;
};

Registry& Shared() {
  // Never destroyed, so that code which runs during shutdown can still reach it.
  static auto& registry = *new Registry();
  return registry;
}

const std::shared_ptr<Log::ILogger>& Logger() {
  static const auto logger = Log::GetLogger("NCI");
  return logger;
}
void LogError(const char* text) {
  if (const auto& logger = Logger()) logger->Error(Value(text));
}

void Add(const Text& key, Entry entry) {
  auto& entries = Shared().handlers[key];
  if (!entries) entries = std::make_shared<Entries>();
  // Dead handlers are swept only here. This would shift indices under a walk, but `Add` runs only
  // when no event is being told.
  std::erase_if(*entries, [](const Entry& each) { return !each.handler.IsAlive(); });
  entries->push_back(std::move(entry));
}

/// While an event is told, the entries are noted and stay in their places.
template <class Matches>
void Remove(const Text& key, Matches matches) {
  const std::shared_ptr<Entries> entries = Shared().handlers.Get(key);
  if (!entries) return;
  // Walks backwards, because an erase moves the later entries down and a forward walk would skip
  // one.
  for (size_t i = entries->size(); i-- > 0;) {
    const Entry entry = (*entries)[i];
    if (!matches(entry)) continue;
    if (Shared().invokeNumber) Shared().toRemove.push_back({key, entry});
    else entries->erase(entries->begin() + static_cast<ptrdiff_t>(i));
  }
}

/// One event. The end of the outermost one, be it an error, makes the changes that were asked for meanwhile.
class Dispatch {
 public:
  Dispatch() {
    // The count ends at 255. One more would wrap it to 0, and changes would then hit lists that
    // are still being walked. Throwing before the increment keeps the count right, since no
    // destructor runs after a failed constructor.
    if (Shared().invokeNumber == std::numeric_limits<uint8_t>::max()) {
      throw StackOverflowException("Native callbacks call each other without an end.");
    }
    ++Shared().invokeNumber;
  }
  Dispatch(const Dispatch&) = delete;
  ~Dispatch() {
    if (--Shared().invokeNumber) return;
    // The count is 0 by now, so `Remove` erases at once. Removals go before additions: a handler
    // that drops itself and registers again during an event stays registered.
    for (const auto& [key, removed] : std::exchange(Shared().toRemove, {})) {
      Remove(key, [&removed](const Entry& entry) {
        return entry.handler == removed.handler && (removed.type == nullptr || entry.type == removed.type);
      });
    }
    for (Change& added : std::exchange(Shared().toAdd, {})) Add(added.key, std::move(added.entry));
  }
};

void Tell(const DataBody& body) {
  const std::shared_ptr<Entries> entries = Shared().handlers.Get(body.key);
  if (!entries) return;
  const Dispatch dispatch;
  for (size_t i = 0; i < entries->size(); ++i) {
    const Entry entry = (*entries)[i];
    // An entry without a type hears the whole key, but an event without a type reaches only such
    // entries.
    if (entry.handler.IsAlive() && (entry.type == nullptr || entry.type == body.type)) {
      entry.handler(std::make_shared<LMJsonObject>(Value(body.data)));
    }
  }
}

}  // namespace

void NativeCallbackInterface::OnNativeCallback(const Text& data) {
  if (data.IsEmpty()) return LogError("传参为空!");
  if (const auto& logger = Logger()) logger->Info(data);
  const LMJsonObjectPtr value = LMJson::DeserializeSafeMode(data);
  if (!value) return LogError("传参无法解析json!");
  const auto members = value->AsDictionary();
  // Reads through `members`, so it may be called only after the check below. A missing "params"
  // gives null.
  const auto textOf = [&](const char* key) {
    const LMJsonObjectPtr member = members->Get(key);
    return member ? member->AsString() : nullptr;
  };
  if (!members || !members->Has("action") || !members->Has("actionType")) {
    return LogError("传参未遵循DataBody格式!");
  }
  Tell({textOf("action"), textOf("actionType"), textOf("params")});
}

void NativeCallbackInterface::RegisterHandler(const Text& type, const Text& key, const Handler& handler) {
  if (!handler) throw ArgumentNullException("handler");
  if (key.IsEmpty()) throw ArgumentNullException("key");
  if (Shared().invokeNumber) Shared().toAdd.push_back({key, {type, handler}});
  else Add(key, {type, handler});
}

// Takes effect at once, even during an event. `Tell` holds the old list, so a walk under way still
// reaches its handlers.
void NativeCallbackInterface::UnRegisterHandler(const Text& key) { Shared().handlers.Remove(key); }
void NativeCallbackInterface::UnRegisterHandler(const Text& key, const Text& type) {
  Remove(key, [&](const Entry& entry) { return entry.type == type; });
}
void NativeCallbackInterface::UnRegisterHandler(const Text& key, const Handler& handler) {
  Remove(key, [&](const Entry& entry) { return entry.handler == handler; });
}
void NativeCallbackInterface::UnRegisterHandler(const Text& type, const Text& key, const Handler& handler) {
  Remove(key, [&](const Entry& entry) { return entry.type == type && entry.handler == handler; });
}

void NativeCallbackInterface::__CompatibleCallback__(const Text& type, const Text& key, const Text& data) {
  Tell({key, type, data});
}

}  // namespace Lumora::Nimbra::Product
