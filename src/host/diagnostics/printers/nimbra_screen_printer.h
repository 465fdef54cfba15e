#pragma once

#include <deque>
#include <vector>

#include "host/services/log/log.h"
#include "host/services/log/log_filter.h"

/// What `Log::PrintScreen` shows over the running app, in debug builds: lines of a log, and subtitles. Both are switched on
/// from the debug panel.
///
///     Log::PrintScreen({.content = "Answer 3 of 5", .type = Log::PrintScreenType::Subtitle, .timeout = 2});
namespace Pivra::Impl::Log::NimbraPrintScreen {

using ::Pivra::Log;

/// Shows the texts of one type.
class IPrinter {
 public:
  using Options = Log::PrintScreenOptions;

  virtual ~IPrinter() = default;
  virtual bool Enabled() const = 0;
  virtual void SetEnabled(bool enabled) = 0;  ///< Has an effect in debug builds only.
  virtual Log::PrintScreenType Type() const = 0;
  virtual int32_t LogFilter() const = 0;  ///< The channels that are shown, one bit for each; below 1 it is all of them.
  virtual void SetLogFilter(int32_t filter) = 0;
  virtual void Print(const Options& options) = 0;
  virtual void BatchPrint(const std::vector<Options>& items) = 0;  ///< The oldest first.
  virtual void Clear() = 0;
};

/// Hands each text to the printer of its type. What that doesn't show at present waits for it: the newest twenty texts.
class NimbraScreenPrinter : public Log::IScreenPrinter {
 public:
  static constexpr const char* SAVE_KEY = "NimbraScreenPrinter.LogFilter";
  static constexpr const char* LOG_PRINTER_KEY = "NimbraScreenPrinter.LogPrinterEnabled";

  NimbraScreenPrinter();
  static void AddCheats();  ///< Puts the installed printer's switches on the debug panel.

  void PrintScreen(const Log::PrintScreenOptions& options) override;
  void Clear() override;
  void Clear(Log::PrintScreenType pst) override;

  bool GetEnable(Log::PrintScreenType type) const;
  void SetEnable(Log::PrintScreenType type, bool enable);
  int32_t GetLogFilter(Log::PrintScreenType type) const;
  void SetLogFilter(Log::PrintScreenType type, int32_t filter);

 private:
  IPrinter* Find(Log::PrintScreenType type) const;
  void PrintQueued(IPrinter* printer, bool enabled, int32_t filter);

  const std::vector<std::unique_ptr<IPrinter>> _printers;
  std::deque<Log::PrintScreenOptions> _queuedContents;
};

/// The page of the debug panel that chooses the channels.
class DebugPanelLogFilterSettings {
 public:
  static void ShowSettings(Log::PrintScreenType type);
};

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
