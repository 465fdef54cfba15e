#include "host/components/scene_data/scene_data.h"

#include "host/base/json/lm_json.h"
#include "host/components/scene_data/scene_data_array.h"

namespace Lumora::CodingTools {

using namespace Engine;

ExcelData ExcelData::Read(const std::shared_ptr<TextAsset>& file) {
  if (!file) throw NullReferenceException("There is no text asset.");
  const Corla::LMJsonObjectPtr table = Corla::LMJson::Deserialize(file->GetText());
  if (!table) throw NullReferenceException("The text asset is blank.");
  return table->To<ExcelData>();
}

Array<ExcelData> SceneDataArray::GetExcelData(const Text& labelName, const Text& elementName) const {
  const Array<std::shared_ptr<TextAsset>> files = GetTextAsset(labelName, elementName);
  Array<ExcelData> tables(files.Length());
  for (size_t i = 0; i < files.Length(); ++i) tables.Set(i, ExcelData::Read(files[i]));
  return tables;
}

}  // namespace Lumora::CodingTools
