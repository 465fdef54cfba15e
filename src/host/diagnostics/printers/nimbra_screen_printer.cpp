/*
 * Sends messages to the printer of their type and holds back those that aren't wanted at the time.
 * PrintScreen prints or queues; SetEnable and SetLogFilter change a printer and then let
 * PrintQueued show what has become wanted. AddCheats applies the saved settings and adds the
 * switches to the cheat menu. ShowSettings lists the channels in the debug panel, where ChannelOf
 * ties each row to its part of the filter.
 */
#include "host/diagnostics/printers/nimbra_screen_printer.h"

#include <algorithm>

#include "host/diagnostics/panel/bound_control.h"
#include "host/diagnostics/panel/debug_panel.h"
#include "host/diagnostics/printers/log_printer.h"
#include "host/diagnostics/printers/subtitle_printer.h"
#include "host/services/cheat/cheat.h"
#include "host/services/save/save.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {

using namespace Engine;
using namespace Lumora::Nimbra::Debugging;
using Channel = Lumora::Nimbra::LogFilter;
using Options = Log::PrintScreenOptions;
using Type = Log::PrintScreenType;

namespace {

constexpr size_t kMostQueued = 20;

std::vector<std::unique_ptr<IPrinter>> AllPrinters() {
  std::vector<std::unique_ptr<IPrinter>> printers;
  printers.push_back(std::make_unique<LogPrinter>());
  printers.push_back(std::make_unique<SubtitlePrinter>());
  return printers;
}

bool AreEqual(const Options& a, const Options& b) {
  return a.content == b.content && a.type == b.type && a.filter == b.filter && a.timeout == b.timeout;
}

std::shared_ptr<NimbraScreenPrinter> InstalledPrinter() {
  // Null if no screen printer is installed or it is of another class, so callers have to check.
  return std::dynamic_pointer_cast<NimbraScreenPrinter>(Log::ScreenPrinter());
}
Save::IRegionPtr Settings() {
  const auto regions = Save::Regions();
  return regions ? (*regions)[".nimbra"] : nullptr;
}

/// One channel of a printer. A change is saved, too.
OptionProperty ChannelOf(Type type, Channel channel, const Save::IRegionPtr& save) {
  const auto bit = static_cast<int32_t>(channel);
  const auto printer = InstalledPrinter();
  if (!printer) throw NotSupportedException("Another printer than the app's own is installed.");
  // The functions hold their own shared pointer to the printer, which therefore lives at least as
  // long as they do.
  return {
      .type = OptionType::Of<bool>(),
      .get = [=]() -> Value { return (printer->GetLogFilter(type) & bit) != 0; },
      .set =
          [=](const Value& isOn) {
            // Only this channel's bit changes: with a filter of 5 and a bit of 2, on gives 7, and
            // off then gives 5 again. The filter is read anew each time, because the other rows
            // change it too.
            const int32_t before = printer->GetLogFilter(type), filter = isOn.As<bool>() ? before | bit : before & ~bit;
            printer->SetLogFilter(type, filter);
            if (save) save->IntValue()[NimbraScreenPrinter::SAVE_KEY] = filter;
          }};
}

}  // namespace

NimbraScreenPrinter::NimbraScreenPrinter() : _printers(AllPrinters()) {}

IPrinter* NimbraScreenPrinter::Find(Type type) const {
  // The first printer of a type answers for it. The pointer that is returned still belongs to
  // _printers.
  const auto found = std::ranges::find(_printers, type, &IPrinter::Type);
  return found == _printers.end() ? nullptr : found->get();
}

void NimbraScreenPrinter::PrintScreen(const Options& options) {
  IPrinter* printer = Find(options.type);
  // A filter below 1 on either side means no restriction. Otherwise one common bit is enough: 6
  // and 2 pass, 4 and 2 don't.
  const bool isWanted = printer && printer->Enabled() &&
                        (printer->LogFilter() < 1 || options.filter < 1 || (printer->LogFilter() & options.filter) > 0);
  if (isWanted) return printer->Print(options);
  // A full queue loses its oldest message. Messages of a type that has no printer wait here as
  // well.
  if (_queuedContents.size() == kMostQueued) _queuedContents.pop_front();
  _queuedContents.push_back(options);
}

void NimbraScreenPrinter::Clear() {
  for (const auto& printer : _printers) printer->Clear();
}
void NimbraScreenPrinter::Clear(Type pst) {
  if (IPrinter* printer = Find(pst)) printer->Clear();
}

bool NimbraScreenPrinter::GetEnable(Type type) const {
  const IPrinter* printer = Find(type);
  return printer && printer->Enabled();
}
int32_t NimbraScreenPrinter::GetLogFilter(Type type) const {
  const IPrinter* printer = Find(type);
  return printer ? printer->LogFilter() : 0;
}
void NimbraScreenPrinter::SetEnable(Type type, bool enable) {
  IPrinter* printer = Find(type);
  if (printer) printer->SetEnabled(enable);
  // A type without a printer gets this far and ends in the exception that PrintQueued throws.
  PrintQueued(printer, enable, GetLogFilter(type));
}
void NimbraScreenPrinter::SetLogFilter(Type type, int32_t filter) {
  IPrinter* printer = Find(type);
  if (printer) printer->SetLogFilter(filter);
  // The new filter may let queued messages through, but while the printer is off they stay in the
  // queue.
  PrintQueued(printer, GetEnable(type), filter);
}

void NimbraScreenPrinter::PrintQueued(IPrinter* printer, bool enabled, int32_t filter) {
  if (!printer) throw ArgumentNullException("printer");
  if (!enabled) return;
  std::vector<Options> due;
  // The copy keeps the order of the queue, so the printer gets the oldest message first.
  std::ranges::copy_if(_queuedContents, std::back_inserter(due), [&](const Options& queued) {
    return queued.type == printer->Type() && (filter < 1 || (queued.filter & filter) != 0);
  });
  printer->BatchPrint(due);
  // Equal messages have the same type and filter, so if one of them was due, all were. Removing
  // every match therefore loses none that wasn't handed to the printer.
  std::erase_if(_queuedContents, [&](const Options& queued) {
    return std::ranges::any_of(due, [&](const Options& printed) { return AreEqual(queued, printed); });
  });
}

void NimbraScreenPrinter::AddCheats() {
  const auto printer = InstalledPrinter();
  if (!printer) return;
  constexpr int32_t kAllButOrvane = 7;
  int32_t filter = kAllButOrvane;
  bool isEnabled = false;
  if (const auto save = Settings()) {
    // A missing key gets its default first, so that both reads below find a value. Without a save
    // region the defaults apply and nothing is stored.
    if (!save->Has(SAVE_KEY)) save->IntValue()[SAVE_KEY] = filter;
    if (!save->Has(LOG_PRINTER_KEY)) save->BoolValue()[LOG_PRINTER_KEY] = isEnabled;
    filter = save->IntValue()[SAVE_KEY];
    isEnabled = save->BoolValue()[LOG_PRINTER_KEY];
  }
  printer->SetEnable(Type::Log, isEnabled);
  printer->SetLogFilter(Type::Log, filter);

  const auto group = Cheat::GetGroup("NIMBRA");
  // The saved settings are applied by now, so they take effect even when there is no such group.
  if (!group) return;
  const bool isChinese = Device::Language() == "zh";
  // A switch is given the printer's state at the time it is added, so this must come after the
  // settings have been applied. Its function shares ownership of the printer.
  const auto addSwitch = [&](const char* label, Type type) {
    group->AddCheat(Cheat::Entry::BoolField(
        label, printer->GetEnable(type), [printer, type](bool isOn) { printer->SetEnable(type, isOn); }));
  };
  addSwitch(isChinese ? "屏显日志开关" : "Enable Screen Log", Type::Log);
  group->AddCheat(Cheat::Entry::Button(isChinese ? "屏显日志设置" : "Screen Log Options", [] {
    // The options are filled in before the page is opened.
    DebugPanelLogFilterSettings::ShowSettings(Type::Log);
    if (const auto panel = DebugPanel::Current()) panel->Open(DebugPage::SubOptions);
  }));
  addSwitch(isChinese ? "显示字幕" : "Display Subtitles", Type::Subtitle);
}

void DebugPanelLogFilterSettings::ShowSettings(Type type) {
  const auto panel = DebugPanel::Current();
  if (!panel) return;
  const auto save = Settings();
  const auto layout = panel->NewSubOptions();
  static constexpr std::pair<const char*, Channel> kChannels[] = {
      {"一般信息", Channel::Common}, {"友盟", Channel::UMeng}, {"经分", Channel::Talvane}, {"Orvane", Channel::Orvane}};
  // ChannelOf throws if the installed printer is of another class; AddCheats adds the button that
  // leads here only when it finds the right one.
  for (const auto& [label, channel] : kChannels) OptionControls::Add(layout, label, ChannelOf(type, channel, save));
}

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
