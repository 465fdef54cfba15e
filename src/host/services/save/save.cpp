/*
 * Keeps the installed region provider and encryption provider in one module record, which the
 * static functions of `Save` read through `Use` and fill through `Install`.
 */
#include "host/services/save/save.h"

#include "host/services/module.h"

namespace Pivra {
namespace {

struct SaveModule : Module {
  SaveModule() : Module("Save") {}
  Replaceable<Save::IRegionProvider> provider;
  Replaceable<Save::IEncryptionProvider> encryptionProvider;
  void CheckFields() const override {
    CheckNull(provider, "Provider");
    CheckNull(encryptionProvider, "EncryptionProvider");
  }
};

}  // namespace

// A provider is itself a collection of regions, so this gives the same object as `Provider`, seen
// through its base interface.
std::shared_ptr<Save::IRegionCollection> Save::Regions() { return Provider(); }
std::shared_ptr<Save::IRegionProvider> Save::Provider() { return Use(&SaveModule::provider); }
std::shared_ptr<Save::IEncryptionProvider> Save::EncryptionProvider() { return Use(&SaveModule::encryptionProvider); }

void Save::SetInstance(std::shared_ptr<IRegionProvider> provider) {
  Install(&SaveModule::provider, std::move(provider));
}
void Save::SetInstance(std::shared_ptr<IEncryptionProvider> encryptionProvider) {
  Install(&SaveModule::encryptionProvider, std::move(encryptionProvider));
}

}  // namespace Pivra
