#pragma once

#include "engine/core/delegate.h"
#include "host/services/bootstrapper.h"

/// Has the module's first use call `start`. Without one nothing is installed, and the test does that itself.
///
///     RegisterModule("Sys");
///     Sys::SetInstance(std::make_shared<Perf>());
inline void RegisterModule(const Engine::Text& name, Engine::Action<> start = [] {}) {
  struct Starter : Pivra::IBootstrapper {
    explicit Starter(Engine::Action<> start) : start(std::move(start)) {}
    void Execute() override { start(); }
    Engine::Action<> start;
  };
  Pivra::Bootstrapper::AddBootstrapper(name, std::make_shared<Starter>(std::move(start)));
}
