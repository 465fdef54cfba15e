#pragma once

#include <atomic>

#include "host/base/json/lm_json_object.h"
#include "host/services/save/region_provider.h"

namespace Pivra::Impl::Save::LMJson {

/// A region whose file is one JSON object. What can't be written is refused when it is set. If it turns out only when the
/// region is written, all other values are written, and the file keeps what it has for that key.
class LMJsonRegion : public IFileBasedRegion {
 public:
  using IRegionProperty = Save::IRegionProperty;

  LMJsonRegion(Engine::Text key, const std::shared_ptr<FileBasedRegionProvider>& provider)
      : _key(std::move(key)), _provider(provider) {}

  Engine::Text Key() const override { return _key; }
  bool Encrypt() const override { return _encrypt; }
  void SetEncrypt(bool value) override { _encrypt = value; }
  uint64_t NextWriting() override;
  bool ChangedSince(uint64_t writing) const override;
  bool Changed() const override;
  uint64_t SavedWriting() const override { return _savedWriting; }
  void ResetChangeState(uint64_t number) override { _savedWriting = number; }

  Engine::Value Get(const Engine::Text& key) const override;
  void Set(const Engine::Text& key, const Engine::Value& value) override;

  Save::RegionProperty<int64_t> LongValue() { return IRegion::TValue<int64_t>(); }
  Save::RegionProperty<double> DoubleValue() { return IRegion::TValue<double>(); }
  std::shared_ptr<IRegionProperty> DictValue() override;
  std::shared_ptr<IRegionProperty> ListValue() override;
  std::shared_ptr<IRegionProperty> ObjectValue() override;

  std::vector<Engine::Text> Keys() const override;
  bool Has(const Engine::Text& key) const override;
  void Delete(const Engine::Text& key) override;

  std::shared_ptr<IRegionProperty> TValue(const Engine::TypeInfo& t) override;
  std::shared_ptr<IRegionProperty> TListValue(const Engine::TypeInfo& t) override;
  std::shared_ptr<IRegionProperty> TDictValue(const Engine::TypeInfo& t) override;

  /// What all typed forms read and write with.
  Engine::Value GetValue(const Engine::Text& key, const Engine::TypeInfo& t) const;
  void SetValue(const Engine::Text& key, const Engine::Value& val);

  void WriteTo(const Engine::StreamPtr& s) override;
  void ReadFrom(const Engine::StreamPtr& s) override;
  void Release(const Engine::Delegate<bool(const Engine::Value&)>& isEnding) override;
  void Dispose() override;

 private:
  void Put(const Engine::Text& key, const Engine::Value& value);
  Lumora::Corla::LMJsonObjectPtr Kept(const Engine::Text& key) const;
  bool Replace(const Engine::Text& key, Lumora::Corla::LMJsonObjectPtr value,
               const Lumora::Corla::LMJsonObjectPtr& expected = nullptr);
  void SetChanged();
  Engine::Text ToJson();
  Lumora::Corla::LMJsonObjectPtr ToPlain(const Engine::Text& key);
  Engine::Text PlaceOf(const Engine::Text& key) const { return _key + "." + key; }

  Engine::Text _key;
  std::weak_ptr<FileBasedRegionProvider> _provider;
  std::atomic<bool> _encrypt = false;
  std::atomic<uint64_t> _savedWriting = 0;
  mutable std::mutex _mutex;  // guards the table of the document and the numbers, and not what the values hold
  uint64_t _lastNumber = 0;
  uint64_t _lastChange = 0;
  uint64_t _firstComplete = 0;  ///< A value couldn't be written before this number. The next save tries again.
  std::shared_ptr<Lumora::Corla::LMJsonDictionary> _doc = std::make_shared<Lumora::Corla::LMJsonDictionary>();
};

class LMJsonRegionProvider : public FileBasedRegionProvider {
 protected:
  std::shared_ptr<IFileBasedRegion> CreateRegion(const Engine::Text& key) override {
    return std::make_shared<LMJsonRegion>(key, shared_from_this());
  }
};

}  // namespace Pivra::Impl::Save::LMJson
