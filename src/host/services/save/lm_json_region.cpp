/*
 * Keeps a region's values in a table of JSON objects, and turns that table into the text of its
 * file and back. Typed properties read through GetValue and write through SetValue; setting and
 * deleting end in SetChanged, which numbers the change and saves at once under the Immediate
 * policy. Changes and writings share one row of numbers, and comparing them tells whether the file
 * is behind. The mutex is released before values are converted or written, because their getters
 * may call into the region again.
 */
#include "host/services/save/lm_json_region.h"

#include "engine/core/unicode.h"
#include "engine/files/base64.h"
#include "engine/files/io_exception.h"
#include "host/base/json/lm_json.h"
#include "host/base/json/lm_json_parser.h"
#include "host/base/json/lm_json_serializer.h"
#include "host/base/json/with_place.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Save::LMJson {

using namespace Engine;
using Lumora::Corla::LMJson;
using Lumora::Corla::LMJsonDictionary;
using Lumora::Corla::LMJsonList;
using Lumora::Corla::LMJsonObject;
using Lumora::Corla::LMJsonObjectPtr;
using Lumora::Corla::LMJsonParser;
using Lumora::Corla::LMJsonSerializeException;
using Lumora::Corla::LMJsonSerializer;
using Policy = Save::SavingPolicy;

namespace {

struct Property : Save::IRegionProperty {
  Property(std::shared_ptr<LMJsonRegion> r, const TypeInfo& t) : region(std::move(r)), type(t) {}
  Value Get(const Text& key) const override { return region->GetValue(key, type); }
  void Set(const Text& key, const Value& value) override { region->SetValue(key, value); }

  std::shared_ptr<LMJsonRegion> region;
  const TypeInfo& type;
};

const Text& Required(const Text& key) {
  if (key == nullptr) throw ArgumentNullException("key");
  return key;
}
// Stricter than Required: the untyped Get and Set refuse a blank key, while the typed forms, Has
// and Delete refuse only null.
const Text& Named(const Text& key) {
  if (key.IsBlank()) throw ArgumentNullException("key");
  return key;
}

Save::IEncryptionProvider& Cipher(const std::shared_ptr<Save::IEncryptionProvider>& installed) {
  if (!installed) throw NullReferenceException("EncryptionProvider");
  return *installed;
}

bool IsDictionary(const TypeInfo& type) { return type.kind == TypeKind::Dictionary; }

/// A container of the type, with what `convert` makes of each item of another one.
template <class Convert>
Value Rebuild(const Value& container, const TypeInfo& type, Convert convert) {
  const ContainerInfo &from = *container.Type()->container, &to = *type.container;
  // Both containers must be of one kind, list or dictionary, which the callers see to. Keys are
  // handed over unconverted, so a dictionary with numbers as keys can't become an
  // LMJsonDictionary.
  if (to.key && to.key->type != from.key->type) {
    throw InvalidCastException("A dictionary without texts as keys can only be kept within an object.");
  }
  Value rebuilt;
  rebuilt.SetShared(type, to.make(from.count(container.Instance())));
  size_t cursor = 0, index = 0;
  const void* key = nullptr;
  while (void* slot = from.next(container.Instance(), cursor, key)) {
    Value item;
    from.element->load(slot, item);
    item = convert(std::move(item));
    void* place = to.key ? to.add(rebuilt.Instance(), key) : to.at(rebuilt.Instance(), index++);
    // A none item keeps its place with what the new container put there, so a list of three stays
    // a list of three.
    if (!item.IsNone()) to.element->store(place, item);
  }
  return rebuilt;
}

/// What was set in this run is still of its own type, not what a file would give: it is read as it is, or item by item.
Value Read(const LMJsonObject& json, const TypeInfo& type) {
  const Value& kept = json.Raw();
  // An int32_t that was set comes back as it is when an int32_t is asked for; asked for as an
  // int64_t, it goes through the conversion below.
  if (!kept.IsNone() && type.IsValueType() && kept.Type() == &type) return kept;
  const ContainerInfo* from = kept.IsNone() ? nullptr : kept.Type()->container;
  // A file has texts for all keys.
  if (!from || !type.container || !from->key != !type.container->key ||
      (from->key && from->key->type != type.container->key->type)) {
    Value value = json.To(type);
    const bool isOfAnotherType = value.IsNone() && !kept.IsNone();
    // Another game that runs at the same time has a class of its own for the same thing.
    return isOfAnotherType ? LMJson::Deserialize(json.ToString())->To(type) : value;
  }
  // The last argument is the item of a list and the value of a dictionary. Nested containers come
  // back to Read and are rebuilt level by level.
  const TypeInfo& itemType = *type.genericArguments.back();
  return Rebuild(kept, type, [&](Value item) { return Read(LMJsonObject(std::move(item)), itemType); });
}

/// Whether the value is one that `isWanted` accepts, or has one in its lists and dictionaries. Also true when it is nested
/// too deeply to be written.
bool Holds(const Value& value, const Delegate<bool(const Value&)>& isWanted, int depth = 0) {
  if (value.IsNone()) return false;
  // The limit also ends the walk through a container that holds itself. An LMJsonObject around a
  // value adds no level, and the keys of dictionaries aren't looked at.
  if (depth > LMJsonParser::kMaxDepth || isWanted(value)) return true;
  if (value.Is<LMJsonObjectPtr>()) return Holds(value.As<LMJsonObjectPtr>()->Raw(), isWanted, depth);
  const ContainerInfo* container = value.Type()->container;
  if (!container) return false;
  size_t cursor = 0;
  const void* key = nullptr;
  while (void* slot = container->next(value.Instance(), cursor, key)) {
    Value item;
    container->element->load(slot, item);
    if (Holds(item, isWanted, depth + 1)) return true;
  }
  return false;
}

}  // namespace

uint64_t LMJsonRegion::NextWriting() {
  std::lock_guard lock(_mutex);
  return ++_lastNumber;
}
bool LMJsonRegion::ChangedSince(uint64_t writing) const {
  std::lock_guard lock(_mutex);
  return _lastChange > writing;
}
// Say a change gets 1 and the writing after it 2: once 2 is saved, 1 is not above it and the
// region is unchanged. A change during that writing gets 3 and stays due. When a value couldn't be
// written, ToPlain sets _firstComplete to 3 as well, so only a writing from 3 on can settle it.
bool LMJsonRegion::Changed() const {
  std::lock_guard lock(_mutex);
  return std::max(_lastChange, _firstComplete) > _savedWriting;
}

void LMJsonRegion::SetChanged() {
  {
    std::lock_guard lock(_mutex);
    _lastChange = ++_lastNumber;
  }
  auto provider = _provider.lock();
  // Outside the lock, because saving calls NextWriting and ToJson, which take the same mutex.
  if (provider && provider->SavingPolicy() == Policy::Immediate) provider->Save(*this);
}

void LMJsonRegion::Put(const Text& key, const Value& value) {
  Replace(key, std::make_shared<LMJsonObject>(value));
  SetChanged();
}

LMJsonObjectPtr LMJsonRegion::Kept(const Text& key) const {
  std::lock_guard lock(_mutex);
  return _doc->Get(key);
}

/// Puts a value in the place of another, and none removes it. Returns whether anything has changed. With `expected`,
/// nothing does unless that is the value which is there.
bool LMJsonRegion::Replace(const Text& key, LMJsonObjectPtr value, const LMJsonObjectPtr& expected) {
  LMJsonObjectPtr before;  // It ends after the lock, because its end may lead back here.
  std::lock_guard lock(_mutex);
  before = _doc->Get(key);
  // Compares the object itself, not its content: an equal value that was set anew in the meantime
  // also stays.
  if (expected && before != expected) return false;
  if (!value) return _doc->Remove(key);
  _doc->Set(key, std::move(value));
  return true;
}

Value LMJsonRegion::Get(const Text& key) const { return Kept(Named(key)); }
void LMJsonRegion::Set(const Text& key, const Value& value) {
  LMJsonSerializer::Check(value);
  Put(Named(key), value);
}

std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::DictValue() {
  throw NotSupportedException("please use \"TDictValue()\" instead");
}
std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::ListValue() {
  throw NotSupportedException("please use \"TListValue()\" instead");
}
std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::ObjectValue() {
  throw NotSupportedException("please use \"TValue<T>\" instead");
}

std::vector<Text> LMJsonRegion::Keys() const {
  std::lock_guard lock(_mutex);
  return _doc->Keys();
}
bool LMJsonRegion::Has(const Text& key) const {
  std::lock_guard lock(_mutex);
  return _doc->Has(Required(key));
}
void LMJsonRegion::Delete(const Text& key) {
  if (Replace(Required(key), nullptr)) SetChanged();
}

std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::TValue(const TypeInfo& t) {
  // Needs a region that a shared pointer owns, as it does those of CreateRegion; the one on the
  // stack in ToPlain has no owner.
  return std::make_shared<Property>(std::static_pointer_cast<LMJsonRegion>(shared_from_this()), t);
}
std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::TListValue(const TypeInfo& t) {
  return TValue(Types::ListOf(t));
}
std::shared_ptr<LMJsonRegion::IRegionProperty> LMJsonRegion::TDictValue(const TypeInfo& t) {
  return TValue(Types::DictionaryOf(t));
}

Value LMJsonRegion::GetValue(const Text& key, const TypeInfo& t) const {
  LMJsonObjectPtr json = Kept(Required(key));
  if (!json || json->Raw().IsNone()) return {};
  const TypeInfo& kept = *json->Raw().Type();
  // A list or dictionary type that doesn't name its items gives nothing to rebuild into, so the
  // kept container is handed out if it is of the same kind.
  bool isPlainContainer = !t.container && (t.kind == TypeKind::List || t.kind == TypeKind::Dictionary);
  if (isPlainContainer && kept.container && IsDictionary(kept) == IsDictionary(t)) return json->Unwrap();
  if (t.kind == TypeKind::Object) return json->Unwrap();
  try {
    if (&t == &TypeOf<Bytes>() && !kept.container) return Base64::Decode(json->AsString());
    Value value = Read(*json, t);
    return value.Is<LMJsonObjectPtr>() ? value.As<LMJsonObjectPtr>()->Unwrap() : value;
  } catch (...) {
    Lumora::Corla::WithPlace(CurrentError(), PlaceOf(key))->Throw();
  }
}

void LMJsonRegion::SetValue(const Text& key, const Value& val) {
  Required(key);
  LMJsonSerializer::Check(val);
  auto wrap = [](Value item) { return std::make_shared<LMJsonObject>(std::move(item)); };
  // Bytes become Base64 text, so 1, 2, 3 are kept as "AQID", and GetValue decodes them again.
  if (val.Is<Bytes>()) {
    Put(key, Base64::Encode(val.As<Bytes>().Span()));
  } else if (val.IsNone() || !val.Type()->container) {
    Put(key, val);
  } else {
    // The region gets a container of its own, and adding to the caller's one afterwards doesn't
    // change it. Each item is wrapped, even a none, which so keeps its place.
    Put(key, Rebuild(val, IsDictionary(*val.Type()) ? TypeOf<LMJsonDictionary>() : TypeOf<LMJsonList>(), wrap));
  }
}

Text LMJsonRegion::ToJson() {
  std::unique_lock lock(_mutex);
  const auto document = std::make_shared<LMJsonDictionary>(*_doc);
  lock.unlock();
  try {
    return LMJson::Serialize(document);
  } catch (const LMJsonSerializeException&) {
    const auto plain = std::make_shared<LMJsonDictionary>();
    for (const Text& key : document->Keys()) {
      // Going key by key, only values that fail fall back on the file; a key that has nothing
      // there either is left out.
      if (const LMJsonObjectPtr value = ToPlain(key)) plain->Set(key, value);
    }
    return LMJson::Serialize(plain);
  }
}

/// What a file would give for a key. When its value can't be written, that is what the file gives now; none if it has
/// nothing.
LMJsonObjectPtr LMJsonRegion::ToPlain(const Text& key) {
  try {
    return LMJson::Deserialize(LMJson::Serialize(Kept(key)));
  } catch (...) {
    Log::Exception(InvalidDataException("无法json序列化当前文档: " + PlaceOf(key), CurrentError()));
  }
  {
    std::lock_guard lock(_mutex);
    _firstComplete = _lastNumber + 1;
  }
  // A region without a provider only serves to read the file and can't save. ReadSaved waits for
  // the background save first, so the file isn't one that is about to be replaced by it.
  LMJsonRegion saved(_key, nullptr);
  if (const auto provider = _provider.lock()) provider->ReadSaved(saved);
  return saved._doc->Get(key);
}

void LMJsonRegion::WriteTo(const StreamPtr& s) {
  if (!s) throw ArgumentNullException("s");
  if (!s->CanWrite()) throw ArgumentException("stream can't write");
  const Text text = ToJson();
  if (_encrypt) Cipher(Save::EncryptionProvider()).Encrypt(s, text);
  else s->Write(BytesOf(text).Span());
  s->Close();
}

void LMJsonRegion::ReadFrom(const StreamPtr& s) {
  if (!s) throw ArgumentNullException("s");
  if (!s->CanRead()) throw ArgumentException("stream can't read");
  // Held for the whole reading, so that the provider that recognises the content also deciphers
  // it. One must be installed even for a plain file.
  auto installed = Save::EncryptionProvider();
  Text text;
  if (Cipher(installed).IsEncrypted(s)) {
    // What was enciphered is enciphered again when it is saved, while a plain file leaves the flag
    // alone. If Decrypt throws, reading ends here and the table isn't reset, unlike with a text
    // that is empty or no JSON.
    _encrypt = true;
    text = installed->Decrypt(s);
  } else {
    text = Unicode::Decode(ViewOf(s->ReadToEnd()));
  }
  s->Close();

  // The log may look into this very region: what it finds must be all there is.
  _doc = std::make_shared<LMJsonDictionary>();
  auto reset = [this](const char* reason, ErrorPtr cause = nullptr) {
    Log::Exception(ArgumentNullException(nullptr, reason + _key, std::move(cause)));
  };
  if (text.IsEmpty()) return reset("读取的数据为空，可能被损坏或上次保存失败导致，重置存储内容，涉及对象：");
  LMJsonObjectPtr json;
  ErrorPtr error;
  try {
    json = LMJson::Deserialize(text);
  } catch (...) {
    error = CurrentError();
  }
  if (!json) return reset("无法序列化对象，可能被损坏或上次保存失败导致，重置存储内容，涉及对象：", error);
  if (auto document = json->AsDictionary()) _doc = document;
}

void LMJsonRegion::Release(const Delegate<bool(const Value&)>& isEnding) {
  for (const Text& key : Keys()) {
    const LMJsonObjectPtr kept = Kept(key);
    // The swap happens only if the key still has the value that was looked at, so one that another
    // thread has set meanwhile stays. SetChanged isn't called: the new value is what the file
    // would give anyway, and if writing failed, ToPlain has already marked the region for another
    // save.
    if (kept && Holds(kept->Raw(), isEnding)) Replace(key, ToPlain(key), kept);
  }
}

void LMJsonRegion::Dispose() {
  // DisposeRegion saves first and keeps the region open when that fails.
  if (auto provider = _provider.lock()) provider->DisposeRegion(*this);
}

}  // namespace Pivra::Impl::Save::LMJson
