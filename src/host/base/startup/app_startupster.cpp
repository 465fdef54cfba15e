/*
 * Runs a list of start-up sections in order, awaiting each before the next begins and timing it.
 * Plain and async sections, given as objects or as delegates, are all stored as a delegate that
 * returns a task, so the loop in `Run` treats them alike. Batch members that are added directly
 * after each other share one entry, whose task ends when its members have ended. An exception is
 * logged at the section that threw it and doesn't stop the rest.
 */
#include "host/base/startup/app_startupster.h"

#include "engine/application/app.h"
#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/core/numbers.h"
#include "engine/tasks/workers.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

float SecondsSince(double begin) { return static_cast<float>(Clock::Seconds() - begin); }

template <class T>
Text NameOf(const T& section) {
  auto* named = dynamic_cast<const AppStartupster::INamedDelegateStartup*>(&section);
  return named ? named->Name() : Text(Types::Of(section).FullName());
}

// The section runs inside the call itself, so its exception leaves `run()` directly and not
// through the task. The `try` in `Run` covers both ways.
Delegate<Task<>()> AtOnce(Action<> section) {
  return [section = std::move(section)] {
    section();
    return Task<>::Completed();
  };
}

std::string Figure(float seconds) { return Numbers::Fixed(seconds, 3); }

void ReportLog(const std::string& text) {
  if (App::IsDebugBuild()) Console::Info(text);
}

}  // namespace

class AppStartupster::BatchableAsyncAppStartup
    : public IReportableStartup,
      public std::enable_shared_from_this<BatchableAsyncAppStartup> {
 public:
  void Add(Section member) { _startups.push_back(std::move(member)); }

  Task<> ExecuteAsync() {
    std::vector<Task<>> tasks;
    // `shared_from_this` needs a batch that a shared pointer owns, which is how `AddToBatch` makes
    // it.
    for (size_t i = 0; i < _startups.size(); ++i) tasks.push_back(Measure(shared_from_this(), _startups[i]));
    return WhenAll(std::move(tasks));
  }

  Text GetReport() override { return fmt::to_string(fmt::join(_reports, "\n")); }

 private:
  // Both parameters are taken by value, so that they live in the coroutine for as long as it is
  // suspended. A line is added when a member ends, so the report is in the order of finishing, and
  // a member that throws has no line.
  static Task<> Measure(std::shared_ptr<BatchableAsyncAppStartup> batch, Section member) {
    const double begin = Clock::Seconds();
    co_await member.run();
    batch->_reports.push_back(fmt::format("  - 步骤：{} 消耗了：{}秒", member.name, Figure(SecondsSince(begin))));
  }

  std::vector<Section> _startups;
  std::vector<std::string> _reports;
};

void AppStartupster::AddSection(std::shared_ptr<IAppStartup> section) {
  if (!section) return;
  _sections.push_back({NameOf(*section), AtOnce({section, &IAppStartup::Execute}),
                       std::dynamic_pointer_cast<IReportableStartup>(section)});
}

void AppStartupster::AddSection(Action<> section, Text name) {
  if (section) _sections.push_back({std::move(name), AtOnce(std::move(section))});
}

void AppStartupster::AddSection(std::shared_ptr<IAsyncAppStartup> section) {
  if (!section) return;
  // A section that implements both interfaces is run by its plain `Execute`; its `ExecuteAsync`
  // isn't called.
  if (auto plain = std::dynamic_pointer_cast<IAppStartup>(section)) return AddSection(std::move(plain));
  _sections.push_back({NameOf(*section),
                       {section, &IAsyncAppStartup::ExecuteAsync},
                       std::dynamic_pointer_cast<IReportableStartup>(section)});
}

void AppStartupster::AddSection(Delegate<Task<>()> section, Text name) {
  if (section) _sections.push_back({std::move(name), std::move(section)});
}

void AppStartupster::AddBatchSection(std::shared_ptr<IAsyncAppStartup> section) {
  if (section) AddToBatch({NameOf(*section), {section, &IAsyncAppStartup::ExecuteAsync}});
}

void AppStartupster::AddBatchSection(Delegate<Task<>()> section, Text name) {
  // An empty delegate becomes a member that is complete at once, so it still gets its line in the
  // report, while `AddSection` drops it.
  if (!section) section = &Task<>::Completed;
  AddToBatch({std::move(name), std::move(section)});
}

void AppStartupster::AddBatchSection(std::shared_ptr<IAppStartup> section) {
  if (!section) throw ArgumentNullException("section");
  AddBatchSection(Action<>(section, &IAppStartup::Execute), NameOf(*section));
}

void AppStartupster::AddBatchSection(Action<> section, Text name) {
  if (!section) throw ArgumentNullException("section");
  AddToBatch({std::move(name), [section = std::move(section)] { return Workers::Run(section); }});
}

void AppStartupster::AddToBatch(Section member) {
  // A batch is open only while it is the last entry. Batch members A and B, a section C and then a
  // batch member D make three entries: A with B, C, and D alone.
  if (_sections.empty() || !_sections.back().batch) {
    auto batch = std::make_shared<BatchableAsyncAppStartup>();
    _sections.push_back({nullptr, {batch, &BatchableAsyncAppStartup::ExecuteAsync}, batch, batch});
  }
  _sections.back().batch->Add(std::move(member));
}

Task<> AppStartupster::Run() {
  ReportLog("AppStartup开始运行！");
  float total = 0;
  for (size_t i = 0; i < _sections.size(); ++i) {
    // This is a copy because a section may add others while it runs, and a reference would dangle
    // once the vector grows. The loop reads the size anew each time, so those additions are run
    // too.
    const Section section = _sections[i];
    const double begin = Clock::Seconds();
    try {
      co_await section.run();
    } catch (...) {
      Console::Exception();
    }
    const float seconds = SecondsSince(begin);
    total += seconds;
    std::string line = section.batch ? fmt::format("本次批量步骤执行消耗了: {}秒", Figure(seconds))
                                     : fmt::format("步骤 {} 消耗了: {}秒", section.name, Figure(seconds));
    // The right side is evaluated before anything is appended. If `GetReport` throws, `line` still
    // holds the time alone, and that is logged.
    Guarded([&] {
      if (section.report) line += "; 详细报告如下：\n" + section.report->GetReport();
    });
    ReportLog(line);
  }
  ReportLog(fmt::format("AppStartup处理完毕！总计消耗了：{}秒！", Figure(total)));
  _sections.clear();
}

}  // namespace Lumora::Corla
