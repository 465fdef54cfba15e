#pragma once

#include "host/services/res/res.h"

/// A scene that is there, and knows whether it has been released. A stuck one fails then.
struct LoadedScene : Pivra::Res::ISceneRes {
  void Dispose() override {
    isReleased = true;
    if (isStuck) throw Engine::InvalidOperationException("stuck");
  }
  void AddOnLoadComplete(Engine::Action<>) override {}
  void RemoveOnLoadComplete(const Engine::Action<>&) override {}
  Engine::Text AssetName() const override { return "Map"; }
  bool IsLoaded() const override { return true; }
  Engine::Value Result() const override { return nullptr; }
  Engine::ErrorPtr Exception() const override { return nullptr; }
  void Activate() override {}
  Engine::Task<> ActivateAsync() override { return Engine::Task<>::Completed(); }
  bool isReleased = false;
  bool isStuck = false;
};
