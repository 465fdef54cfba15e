#pragma once

#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/tasks/main_thread.h"
#include "host/net/request/bootstrapper.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "host/product/server/shell_bridge.h"
#include "host/product/sys/bootstrapper.h"
#include "host/services/save/bootstrapper.h"
#include "shell/device_shell.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/temporary_folder.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

/// The product layer beside a native shell that does what the test says. There is one shell for all tests of a process:
/// the layer keeps what it has of it.
class ProductApp : public testing::Test {
 protected:
  ProductApp() {
    static const TemporaryFolder folder;
    static const bool isStarted = [] {
      App::Configure({.data = folder.Path()});
      ConsoleLog::Register();
      using Pivra::Bootstrapper;
      Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
      Bootstrapper::AddBootstrapper("Request", std::make_shared<Pivra::Impl::Request::Bootstrapper>());
      Bootstrapper::AddBootstrapper("Sys", std::make_shared<Pivra::Impl::Sys::Bootstrapper>());
      Pivra::Impl::Request::INativeBridge::Install(std::make_shared<ShellBridge>());
      return true;
    }();
    EXPECT_TRUE(isStarted);
    Native::Install(Shell());
    NativeMessageHandlerCtrl::Startup();
    Shell()->Run("forget");
    Shell()->SetRecorder([this](const Text& line) { _calls.push_back(line.String()); });
    UnhandledError() += _noteError;
    console.Take();
  }
  ~ProductApp() override {
    MainThread::RunPosted();
    UnhandledError() -= _noteError;
    Shell()->SetRecorder(nullptr);
  }

  static const std::shared_ptr<::Shell::DeviceShell>& Shell() {
    static const auto shell = std::make_shared<::Shell::DeviceShell>();
    return shell;
  }
  /// "reply business/isInspireOpen true", and the like.
  static void Tell(std::string_view command) { Shell()->Run(command); }
  /// Has the app hear a message, and all that came before it.
  static void Send(std::string_view message) {
    Tell(fmt::format("send {}", message));
    MainThread::RunPosted();
  }
  /// What the shell was asked since the last time.
  Lines Calls() { return std::exchange(_calls, {}); }
  /// What nobody caught since the last time.
  Lines Errors() { return std::exchange(_errors, {}); }

  ConsoleLines console;

 private:
  Lines _calls;
  Lines _errors;
  Action<ErrorPtr> _noteError = [this](const ErrorPtr& error) { _errors.push_back(error->Message().String()); };
};

}  // namespace Lumora::Nimbra::Product
