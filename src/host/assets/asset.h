#pragma once

#include "engine/content/content_operation.h"

namespace Lumora::Nimbra::Assets {

/// When a kit unloads an asset: `Follow` ones when the app leaves the scene in which they were loaded, `Manual` ones only
/// by a call.
enum class LoadType { Follow, Manual };

/// What an asset kit gives for a load, as the kit itself sees it. After a failed load it is released and not done.
class IAsset {
  REFLECT()
 public:
  virtual ~IAsset() = default;
  PROPERTY virtual Engine::Text abName() const = 0;     ///< The key that was found. It is empty after `Cleanup`.
  PROPERTY virtual Engine::Text scenePath() const = 0;  ///< The path of the scene in which the asset was loaded.
  PROPERTY virtual bool isDone() const = 0;
  PROPERTY virtual bool isReleased() const = 0;
  PROPERTY virtual LoadType loadType() const = 0;
  virtual void SetloadType(LoadType value) = 0;
  virtual void Cleanup() = 0;  ///< Releases the asset. Further calls do nothing.
  virtual void Release() = 0;  ///< Releases the asset and has its kit forget it.
  virtual Engine::ErrorPtr GetException() const = 0;
};

class IAssetKit {
  REFLECT()
 public:
  virtual ~IAssetKit() = default;
  virtual void UnloadAsset(const Engine::Text& name) = 0;
};

/// What both kinds of handles have. `Contract` is how callers of `Res` see them.
template <class Contract>
class AssetHandle : public IAsset, public Contract {
 public:
  using Text = Engine::Text;

  Text abName() const override { return _abName; }
  Text scenePath() const override { return _scenePath; }
  bool isDone() const override { return _isDone; }
  bool isReleased() const override { return _isReleased; }
  LoadType loadType() const override { return _loadType; }
  void SetloadType(LoadType value) override { _loadType = value; }
  Engine::ErrorPtr GetException() const override {
    if (_otherException) return _otherException;
    return _handle && _handle->IsValid() ? _handle->Error() : nullptr;
  }

  bool IsLoaded() const override { return _isDone; }
  Engine::ErrorPtr Exception() const override { return GetException(); }
  void Dispose() override { Release(); }
  // Handles are given out when their load has ended, so nobody is ever called.
  void AddOnLoadComplete(Engine::Action<> callback) override { _onLoadComplete += std::move(callback); }
  void RemoveOnLoadComplete(const Engine::Action<>& callback) override { _onLoadComplete -= callback; }

 protected:
  friend class AssetKit;
  using IAsset::Release;

  bool HoldsOperation() const { return !_isReleased && _handle && _handle->IsValid(); }

  bool _isDone = false;
  bool _isReleased = false;
  Text _abName = "";
  Text _scenePath = "";
  LoadType _loadType = LoadType::Follow;
  Engine::ContentOperationPtr _handle;
  Engine::ErrorPtr _otherException;
  Engine::Event<> _onLoadComplete;
};

}  // namespace Lumora::Nimbra::Assets
