/*
 * Forwards typed values, stored under text keys, to a provider that can be replaced. Every call
 * but SetInstance asks Provider() anew and copes with getting none: writes and removals then do
 * nothing, reads give the caller's default, and Has says no. Nothing is stored here, so what was
 * written before a provider was installed is lost and not delivered later.
 */
#include "host/services/temp_data/temp_data.h"

#include "host/services/module.h"

namespace Pivra {

using namespace Engine;
using Lumora::Corla::LMJsonObjectPtr;

namespace {

struct TempDataModule : Module {
  TempDataModule() : Module("TempData") {}
  Replaceable<TempData::ITempDataProvider> provider;
  void CheckFields() const override { CheckNull(provider, "_provider"); }
};

// May give null, so each caller tests the result before using it.
auto Provider() { return Use(&TempDataModule::provider); }

}  // namespace

void TempData::SetInstance(std::shared_ptr<ITempDataProvider> provider) {
  Install(&TempDataModule::provider, std::move(provider));
}

// `oneTimeUse` is only handed on, here and in the other setters, so keeping to it is up to the
// provider.
void TempData::SetInt(const Text& key, int32_t val, bool oneTimeUse) {
  if (auto provider = Provider()) provider->SetInt(key, val, oneTimeUse);
}
void TempData::SetFloat(const Text& key, float val, bool oneTimeUse) {
  if (auto provider = Provider()) provider->SetFloat(key, val, oneTimeUse);
}
void TempData::SetBool(const Text& key, bool val, bool oneTimeUse) {
  if (auto provider = Provider()) provider->SetBool(key, val, oneTimeUse);
}
void TempData::SetString(const Text& key, const Text& val, bool oneTimeUse) {
  if (auto provider = Provider()) provider->SetString(key, val, oneTimeUse);
}
void TempData::SetJson(const Text& key, const Value& obj, bool oneTimeUse) {
  if (auto provider = Provider()) provider->SetJson(key, obj, oneTimeUse);
}

// The default serves twice: the provider gets it along with the key, and it is the answer when
// there is no provider. GetInt("x", 5) then gives 5, which the caller can't tell from a stored 5.
int32_t TempData::GetInt(const Text& key, int32_t defaultValue) {
  auto provider = Provider();
  return provider ? provider->GetInt(key, defaultValue) : defaultValue;
}
float TempData::GetFloat(const Text& key, float defaultValue) {
  auto provider = Provider();
  return provider ? provider->GetFloat(key, defaultValue) : defaultValue;
}
bool TempData::GetBool(const Text& key, bool defaultValue) {
  auto provider = Provider();
  return provider ? provider->GetBool(key, defaultValue) : defaultValue;
}
Text TempData::GetString(const Text& key, const Text& defaultValue) {
  auto provider = Provider();
  return provider ? provider->GetString(key, defaultValue) : defaultValue;
}
// The default may be a null pointer, and without a provider it comes back as it is, so callers
// that pass null must check the result.
LMJsonObjectPtr TempData::GetJson(const Text& key, const LMJsonObjectPtr& defaultValue) {
  auto provider = Provider();
  return provider ? provider->GetJson(key, defaultValue) : defaultValue;
}

// False means either that the provider lacks the key or that there is no provider.
bool TempData::Has(const Text& key) {
  auto provider = Provider();
  return provider && provider->Has(key);
}
void TempData::Remove(const Text& key) {
  if (auto provider = Provider()) provider->Remove(key);
}
void TempData::Clear() {
  if (auto provider = Provider()) provider->Clear();
}
// The predicate goes to the provider unchanged, and without a provider it is never called.
void TempData::Clear(const Delegate<bool(Text)>& predicate) {
  if (auto provider = Provider()) provider->Clear(predicate);
}

}  // namespace Pivra
