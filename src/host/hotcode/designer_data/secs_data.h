#pragma once

#include "host/hotcode/designer_data/secs_data_item.h"

namespace Brannock {

/// Values that designers enter for hot classes, which can't stand on scene objects themselves in an editor.
///
///     {"type": "Brannock.SECSData", "entries": [{"typeName": "Game.Lamp", "fields": [
///        {"fieldName": "watts", "type": "Int", "value": "60"}]}]}
///
/// They are read when the object is created.
class SECSData : public Engine::Component {
  REFLECT()
 public:
  Engine::Array<std::shared_ptr<SECSDataItem>> entries;

  /// The record of a class, by its full name or else by the short one; with a `name`, the one that is called so. Null when
  /// there is none.
  std::shared_ptr<SECSDataItem> GetData(const Engine::Text& typeFullName, const Engine::Text& name) const;

 protected:
  void OnCreate() override;
};

/// Holds values like `SECSData`, but as one list without records.
class SSimpleData : public Engine::Component {
  REFLECT()
 public:
  SECSDataItemFields fields;

  Engine::Value GetValue(const Engine::Text& key);  ///< Null when there is none.
  void ReInit();                                    ///< Reads the fields again, after a change of them.

 protected:
  void OnCreate() override { InitCache(); }

 private:
  void InitCache();
  FieldValues _cache HIDDEN;
  bool _inited = false;
};

}  // namespace Brannock
