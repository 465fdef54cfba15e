#pragma once

#include "host/components/scene_data/scene_data_store.h"

namespace Lumora::CodingTools {

/// A `SceneData` whose entries are arrays:
///
///     {"type": "Lumora.CodingTools.SceneDataArray", "LabelData": ["Boat"],
///      "SpriteDatas": [{"Key": "BoatFlags", "Value": ["flags/red.png", "flags/blue.png"]}]}
///
/// `data.GetSprite("Flags")` gives the entry's own array, so a change of its items is a change of the data. A missing
/// value is none.
class SceneDataArray : public SceneDataStore<SceneDataArray> {
  REFLECT()
  template <class T>
  using Held = Engine::Array<T>;

 public:
  SCENE_DATA_KINDS(SCENE_DATA_MEMBERS)

  /// Reads an array of text assets as tables. Throws when it, or one of them, is missing or blank.
  Engine::Array<ExcelData> GetExcelData(const Engine::Text& elementName) const {
    return GetExcelData(FirstLabel(elementName), elementName);
  }
  Engine::Array<ExcelData> GetExcelData(const Engine::Text& labelName, const Engine::Text& elementName) const;
};

}  // namespace Lumora::CodingTools
