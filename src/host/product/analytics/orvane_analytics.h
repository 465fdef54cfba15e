#pragma once

#include "engine/core/value.h"

namespace Lumora::Nimbra::Product {

/// Events with named values for the maker's second service.
class OrvaneAnalytics {
  REFLECT()
 public:
  /// Records an event. `dataMap` is a dictionary of values, or any object whose members are the values. Empty codes
  /// aren't sent.
  void Record(const Engine::Text& eventName, const Engine::Value& dataMap = nullptr,
              const Engine::Text& sectionCode = nullptr, const Engine::Text& pageCode = nullptr,
              const Engine::Text& areaCode = nullptr);
  Engine::Text GetAnalyticsString(const Engine::Value& dataMap) const;  ///< The values as text: "key=value;key=value".
};

}  // namespace Lumora::Nimbra::Product
