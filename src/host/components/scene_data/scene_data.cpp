/*
 * Looks up the values of a scene data component through reflection, and reads text assets as
 * tables. Find and IndexOf both get the list of a kind from ListOf, which remembers the field for
 * each number it was asked for. Find then answers from a dictionary of copies, while IndexOf goes
 * through the live entries at each call and doesn't use the copies.
 */
#include "host/components/scene_data/scene_data.h"

#include "host/base/json/lm_json.h"
#include "host/components/scene_data/scene_data_array.h"

namespace Lumora::CodingTools {

using namespace Engine;

namespace {

// Works through the container functions of the field's type, so the same code reads the list of
// one kind as well as another.
std::vector<Value> EntriesOf(const FieldInfo& list, void* owner) {
  const ContainerInfo& items = *list.storage->type->container;
  std::vector<Value> entries(items.count(list.address(owner)));
  for (size_t i = 0; i < entries.size(); ++i) items.element->load(items.at(list.address(owner), i), entries[i]);
  return entries;
}
Value Get(const Value& entry, std::string_view field) { return entry.Type()->FindField(field)->Get(entry); }

}  // namespace

ExcelData ExcelData::Read(const std::shared_ptr<TextAsset>& file) {
  if (!file) throw NullReferenceException("There is no text asset.");
  const Corla::LMJsonObjectPtr table = Corla::LMJson::Deserialize(file->GetText());
  if (!table) throw NullReferenceException("The text asset is blank.");
  return table->To<ExcelData>();
}

SceneDataValues::List& SceneDataValues::ListOf(SceneDataType kind) {
  // Int gives the field name IntDatas. A number without such a field is kept too, with a null
  // field, so its name is built and searched for only once.
  const auto [found, isNew] = _lists.try_emplace(kind);
  if (isNew) found->second.field = _owner.FindField(fmt::format("{}Datas", Value(kind).ToText()));
  return found->second;
}

const Value* SceneDataValues::Find(void* owner, SceneDataType kind, const Text& key) {
  auto& [list, copies] = ListOf(kind);
  if (!list) return nullptr;
  // A throw in the loop below leaves fewer copies than entries, so the next look-up comes in here
  // again and throws again.
  if (copies.Count() != list->storage->type->container->count(list->address(owner))) {
    copies.Clear();
    for (const Value& entry : EntriesOf(*list, owner)) {
      const Text name = entry ? Get(entry, "Key").As<Text>() : nullptr;
      if (name == nullptr) throw ArgumentNullException("key");
      if (!copies.Add(name, Get(entry, "Value"))) {
        throw ArgumentException(fmt::format("Two entries have the key '{}'.", name));
      }
    }
  }
  return copies.Find(key);
}

int32_t SceneDataValues::IndexOf(void* owner, SceneDataType kind, const Text& key) {
  const FieldInfo* list = ListOf(kind).field;
  const std::vector<Value> entries = list ? EntriesOf(*list, owner) : std::vector<Value>();
  // Null entries are passed over here, whereas Find throws for them.
  const auto found =
      std::ranges::find_if(entries, [&](const Value& entry) { return entry && Get(entry, "Key") == key; });
  return found == entries.end() ? -1 : static_cast<int32_t>(found - entries.begin());
}

Array<ExcelData> SceneDataArray::GetExcelData(const Text& labelName, const Text& elementName) const {
  const Array<std::shared_ptr<TextAsset>> files = GetTextAsset(labelName, elementName);
  Array<ExcelData> tables(files.Length());
  for (size_t i = 0; i < files.Length(); ++i) tables.Set(i, ExcelData::Read(files[i]));
  return tables;
}

}  // namespace Lumora::CodingTools
