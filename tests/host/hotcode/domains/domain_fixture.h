/*
 * Sets up the hot code layer for tests: a fresh container, a cast service and an initializer that
 * counts the living domains. Derived fixtures add strategies with Install and change what happens
 * to a new domain through `prepare`.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/hotcode/domains/s_object_adaptor.h"
#include "host/services/cast/bootstrapper.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace Brannock {

/// Hot code of one sub-app, as the compiler makes it.
inline Engine::Bytes CompileHot(std::string_view source) { return Engine::BytesOf(CompileGuest(source)); }

/// The layer as the launch procedure leaves it.
class HotLayer : public testing::Test {
 protected:
  /// Prepares domains as `prepare` says, and counts them.
  struct Initializer : IAppDomainInitializer {
    void OnAppDomainLoaded(Engine::Hot::Domain& domain) override {
      domain.RegisterAdaptor<ISObjectAdaptor, ISObject>();
      // Comes before the count, so a domain whose preparation throws is not counted.
      if (prepare) prepare(domain);
      ++prepared;
    }
    void OnAppDomainUnloaded(Engine::Hot::Domain& domain) override {
      // Clean-up may still need the domain, so it must be told before it is disposed.
      EXPECT_FALSE(domain.IsDisposed());
      --prepared;
    }
    Engine::Action<Engine::Hot::Domain&> prepare;
    int prepared = 0;
  };

  HotLayer() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    // Must be set before Install, which writes into it. A new one for each test drops the
    // strategies of the last.
    HalvInternal::IOC = std::make_shared<Lumora::Corla::Pellix>();
    Install<IAppDomainInitializer>(initializer);
    Pivra::Cast::Get("");
    console.Take();
  }

  template <class T>
  void Install(const std::shared_ptr<T>& strategy) {
    HalvInternal::IOC->Set<T>(nullptr, true).ToSingleInstance(strategy);
  }

  ConsoleLines console;
  std::shared_ptr<Initializer> initializer = std::make_shared<Initializer>();
};

}  // namespace Brannock
