#pragma once

#include <gmock/gmock.h>

#include "engine/application/app.h"
#include "engine/core/guarded.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/frame.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/manual_clock.h"
#include "host/net/request/bootstrapper.h"
#include "host/product/native/native_message_handler_ctrl.h"
#include "host/product/server/shell_bridge.h"
#include "host/product/sys/bootstrapper.h"
#include "host/services/save/bootstrapper.h"
#include "shell/device_shell.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Lines = std::vector<std::string>;

/// The product layer beside a native shell that does what the test says. Time stands still but for the frames' steps.
class ProductApp : public testing::Test {
 protected:
  ProductApp() {
    Engine::App::Configure({.data = folder.Path()});
    ConsoleLog::Register();
    using Pivra::Bootstrapper;
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Pivra::Impl::Save::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Request", std::make_shared<Pivra::Impl::Request::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Sys", std::make_shared<Pivra::Impl::Sys::Bootstrapper>());
    Pivra::Impl::Request::INativeBridge::Install(std::make_shared<ShellBridge>());
    Native::Install(shell);
    NativeMessageHandlerCtrl::Startup();
    shell->SetRecorder([this](const Text& line) { _calls.push_back(line.String()); });
    UnhandledError() += _noteError;
    console.Take();
  }
  ~ProductApp() override {
    shell->SetRecorder(nullptr);
    UnhandledError() -= _noteError;
  }

  /// "reply business/isInspireOpen true", and the like.
  void Tell(std::string_view command) { shell->Run(command); }
  /// Has the app hear a message, and all that came before it.
  void Send(std::string_view message) {
    Tell(fmt::format("send {}", message));
    MainThread::RunPosted();
  }
  /// What the shell was asked since the last time.
  Lines Calls() { return std::exchange(_calls, {}); }
  /// What nobody caught since the last time.
  Lines Errors() { return std::exchange(_errors, {}); }

  ManualClock clock;
  TemporaryFolder folder;
  ConsoleLines console;
  std::shared_ptr<::Shell::DeviceShell> shell = std::make_shared<::Shell::DeviceShell>();

 private:
  Lines _calls;
  Lines _errors;
  Action<ErrorPtr> _noteError = [this](const ErrorPtr& error) { _errors.push_back(error->Message().String()); };
};

}  // namespace Lumora::Nimbra::Product
