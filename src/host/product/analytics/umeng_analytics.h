#pragma once

#include "engine/core/dictionary.h"
#include "engine/core/text.h"
#include "engine/core/value.h"

namespace Lumora::Nimbra::Product {

/// Reports events, durations and pages to the Umeng service. With `toHash` the MD5 checksum of a name is sent in place
/// of the name, because the name is too long or private.
class UmengAnalytics {
  REFLECT()
 public:
  using Pairs = std::shared_ptr<Engine::Dictionary<Engine::Text, Engine::Text>>;

  void Event(const Engine::Text& name, const Engine::Text& str1 = nullptr, const Engine::Text& str2 = nullptr) {
    Event(name, false, str1, str2);
  }
  void Event(const Engine::Text& name, bool toHash, const Engine::Text& str1 = nullptr,
             const Engine::Text& str2 = nullptr);
  void Event(const Engine::Text& name, const Pairs& data) { Event(name, false, data); }
  void Event(const Engine::Text& name, bool toHash, const Pairs& data);  ///< Reports one event for each pair.

  void EventBegin(const Engine::Text& name, const Engine::Text& label = nullptr, const Engine::Text& value = nullptr) {
    EventBegin(name, false, label, value);
  }
  void EventBegin(const Engine::Text& name, bool toHash, const Engine::Text& label, const Engine::Text& value);
  void EventEnd(const Engine::Text& name, const Engine::Text& label = nullptr, const Engine::Text& value = nullptr) {
    EventEnd(name, false, label, value);
  }
  void EventEnd(const Engine::Text& name, bool toHash, const Engine::Text& label, const Engine::Text& value);

  void EventDuration(const Engine::Text& name, int32_t milliseconds) { EventDuration(name, false, milliseconds); }
  void EventDuration(const Engine::Text& name, bool toHash, int32_t milliseconds) {
    EventDuration(name, toHash, "null", milliseconds);
  }
  void EventDuration(const Engine::Text& name, const Engine::Text& label, int32_t milliseconds) {
    EventDuration(name, false, label, milliseconds);
  }
  void EventDuration(const Engine::Text& name, bool toHash, const Engine::Text& label, int32_t milliseconds);

  void PageBegin(const Engine::Text& name, bool toHash = false);
  void PageEnd(const Engine::Text& name, bool toHash = false);

  Engine::Text GetAgeString() const;  ///< The child's age as text.

  static Engine::Text TryHash(const Engine::Text& str, bool toHash);

  // C++ would rather take a literal for a bool than for a text.
  HIDDEN void Event(const Engine::Text& name, const char* str1, const Engine::Text& str2 = nullptr) {
    Event(name, false, str1, str2);
  }
  HIDDEN void EventBegin(const Engine::Text& name, const char* label, const Engine::Text& value = nullptr) {
    EventBegin(name, false, label, value);
  }
  HIDDEN void EventEnd(const Engine::Text& name, const char* label, const Engine::Text& value = nullptr) {
    EventEnd(name, false, label, value);
  }
  HIDDEN void EventDuration(const Engine::Text& name, const char* label, int32_t milliseconds) {
    EventDuration(name, false, label, milliseconds);
  }
};

}  // namespace Lumora::Nimbra::Product
