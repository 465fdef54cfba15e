/*
 * Checks Cast, where named casters send messages to the listeners of a key and pass queries to the
 * processor of a key. CastTest gets the caster "test" and kills it afterwards, because casters are
 * found by name across tests. Listeners made by Hears write into heard, so a test sends and then
 * compares the names and their order. Queries go through a Processor that wraps a function, and
 * come back as an answer, a task or a callback. Several tests change or drop a caster while it is
 * sending, or use it from two threads.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/tasks/workers.h"
#include "host/services/cast/bootstrapper.h"
#include "host/services/cast/caster.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/turns.h"

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::LMJsonObject;
using Lumora::Corla::LMJsonObjectPtr;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct CastTest : testing::Test {
  CastTest() {
    ConsoleLog::Register();
    // The implementation is registered before Get asks for the first caster.
    Bootstrapper::AddBootstrapper("Cast", std::make_shared<Impl::Cast::Bootstrapper>());
    caster = Cast::Get("test");
  }
  ~CastTest() override { Cast::Kill("test"); }

  // The name is noted before then runs, so a listener that throws still shows in heard. The lambda
  // holds this and mustn't be called after the fixture has gone. To remove a listener, a test
  // keeps the Action that it added.
  Action<> Hears(std::string name, Action<> then = [] {}) {
    return [=, this] {
      heard.push_back(name);
      then();
    };
  }

  ConsoleLines console;
  Cast::ICasterPtr caster;
  std::vector<std::string> heard;
};

// Gives listeners that are bound to an object and a member function, one without data and one that
// takes it. Two of them count as the same when both parts match, so a test can build the pair anew
// to remove it.
struct Panel {
  void OnError() { ++errors; }
  void OnErrorWith(Value data) { last = data; }
  int errors = 0;
  Value last;
};

// IsAsync decides how it may be asked: Query takes processors that say false, QueryAsync and
// QueryCallback those that say true.
struct Processor : Cast::IQueryProcessor {
  Processor(bool async, Delegate<Cast::AnswerPtr(LMJsonObjectPtr)> answer) : isAsync(async), process(answer) {}
  bool IsAsync() const override { return isAsync; }
  Cast::AnswerPtr Process(const LMJsonObjectPtr& data) override { return process(data); }
  bool isAsync;
  Delegate<Cast::AnswerPtr(LMJsonObjectPtr)> process;
};

std::shared_ptr<Cast::AnswerResult> Good(const Value& data) { return std::make_shared<Cast::AnswerResult>(true, data); }

}  // namespace

TEST_F(CastTest, MessageReachesEachListenerOnce) {
  Panel panel;
  auto record = std::make_shared<LMJsonObject>(5);
  // An enumeration member and its name are the same key, so the second Add repeats the first and
  // is ignored. Two messages therefore raise errors to 2, not 4.
  caster->Add(Log::LogLevel::Error, {&panel, &Panel::OnError});
  caster->Add("Error", {&panel, &Panel::OnError});
  caster->Add("Error", {&panel, &Panel::OnErrorWith});
  EXPECT_TRUE(caster->Send("Error", record));
  EXPECT_TRUE(caster->Send(Log::LogLevel::Error, record));
  EXPECT_EQ(panel.errors, 2);
  EXPECT_EQ(panel.last, Value(record));
  // Send tells whether anybody listens to the key.
  EXPECT_FALSE(caster->Send(Log::LogLevel::Warning));

  caster->Remove("Error", {&panel, &Panel::OnError});
  EXPECT_TRUE(caster->Send("Error"));
  // Added by text and removed by the enumeration member; this was the last listener, so the next
  // Send gives false.
  caster->Remove(Log::LogLevel::Error, {&panel, &Panel::OnErrorWith});
  EXPECT_FALSE(caster->Send("Error"));
  EXPECT_EQ(panel.errors, 2);
}

TEST_F(CastTest, HotCodeSendsMembersOfAnyEnumeration) {
  caster->Add("Error", Hears("error"));
  // Send is overloaded, so the one for enumerations is found by the type of its first parameter.
  // Called through reflection, it accepts a member of LogLevel and rejects a text.
  auto send = std::ranges::find_if(TypeOf<Cast::ICaster>().methods, [](const MethodInfo& method) {
    return method.name == "Send" && method.parameters[0].storage->type == &Types::AnyEnum;
  });
  const Value member[] = {Log::LogLevel::Error, nullptr}, text[] = {"Error", nullptr};
  EXPECT_EQ(send->Invoke(caster, member), Value(true));
  EXPECT_THAT(heard, ElementsAre("error"));
  EXPECT_THROW(send->Invoke(caster, text), Exception);
}

TEST_F(CastTest, ListenersMayChangeTheListTheyAreCalledFrom) {
  struct Case {
    const char* name;
    Action<> whatFirstDoes;
    std::vector<std::string> heard;
    bool isHeardByAnybody;
    std::vector<std::string> heardNext;
  };
  // first is still empty here. The cases capture it by reference and the loop assigns it, so each
  // case removes the listener that is really in the list.
  Action<> first, second = Hears("second"), added = Hears("added");
  // Remove and Add act on the message under way: a removed listener isn't called any more, an
  // added one still is, and one moved to the end is called once. Purge and Kill let the message
  // finish first. If Remove leaves the key without listeners, Send gives false, although "first"
  // was called.
  const Case cases[] = {
      {"removes itself", [&] { caster->Remove("k", first); }, {"first", "second"}, true, {"second"}},
      {"removes the next", [&] { caster->Remove("k", second); }, {"first"}, true, {"first"}},
      {"removes both", [&] { caster->Remove("k", first), caster->Remove("k", second); }, {"first"}, false, {}},
      {"moves the next to the end",
       [&] { caster->Remove("k", second), caster->Add("k", second); },
       {"first", "second"},
       true,
       {"first", "second"}},
      {"adds one", [&] { caster->Add("k", added); }, {"first", "second", "added"}, true, {"first", "second", "added"}},
      {"removes the key", [&] { caster->Remove("k"); }, {"first"}, false, {}},
      {"empties the caster", [&] { caster->Purge(); }, {"first", "second"}, true, {}},
      {"kills the caster", [&] { Cast::Kill(caster); }, {"first", "second"}, true, {}},
      {"fails", [] { throw FormatException("bad"); }, {"first", "second"}, true, {"first", "second"}},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.name);
    // Clears what the case before left. This works after the kill too, since the fixture still
    // holds the caster and can add to it.
    caster->Purge();
    heard.clear();
    first = Hears("first", test.whatFirstDoes);
    caster->Add("k", first);
    caster->Add("k", second);
    EXPECT_EQ(caster->Send("k"), test.isHeardByAnybody);
    EXPECT_EQ(heard, test.heard);
    heard.clear();
    EXPECT_EQ(caster->Send("k"), !test.heardNext.empty());
    EXPECT_EQ(heard, test.heardNext);
  }
  // The failing listener is called by both messages of its case, hence two lines.
  EXPECT_THAT(console.Take(), ElementsAre("Exception: bad", "Exception: bad"));
}

TEST_F(CastTest, CasterMayGoDuringItsMessage) {
  // Gives up the name and the fixture's pointer during the message. The caster has to last until
  // Send returns, as the second listener is still called.
  caster->Add("quit", [&] {
    Cast::Kill("test");
    caster = nullptr;
  });
  caster->Add("quit", Hears("quit"));
  EXPECT_TRUE(caster->Send("quit"));
  EXPECT_THAT(heard, ElementsAre("quit"));
}

TEST_F(CastTest, OwnerMayGoWithItsListener) {
  // Owned by its own listener alone, so removing that listener runs the destructor, which calls
  // Remove on the same key while the caster is still clearing it. Both ways of clearing have to
  // bear that.
  struct Owner {
    ~Owner() { caster->Remove("k", other); }
    void Listen() {}
    Cast::ICasterPtr caster;
    Action<> other;
  };
  for (const Action<>& remove : {Action<>([&] { caster->Remove("k"); }), Action<>([&] { caster->Purge(); })}) {
    Action<> other = Hears("other");
    caster->Add("k", {std::make_shared<Owner>(caster, other), &Owner::Listen});
    caster->Add("k", other);
    remove();
    EXPECT_FALSE(caster->Send("k"));
  }
}

TEST_F(CastTest, ListenerMayGoDuringTheMessageOfAnotherKey) {
  Action<> listener = Hears("b");
  caster->Add("b", listener);
  // Empties the list of "b" while the list of "a" is being gone through.
  caster->Add("a", [&] { caster->Remove("b", listener); });
  caster->Send("a");
  EXPECT_FALSE(caster->Send("b"));
  EXPECT_THAT(heard, IsEmpty());
}

TEST_F(CastTest, MessagesNestUpToALimit) {
  int depth = 0;
  // The listener sends its own key again. After 255 nested calls the next Send calls nobody and
  // writes one line, while the outermost still gives true. The second round reaches 255 again, so
  // the depth is counted back down when a message ends.
  caster->Add("k", [&] {
    ++depth;
    caster->Send("k");
  });
  for (int again = 0; again < 2; ++again) {
    depth = 0;
    EXPECT_TRUE(caster->Send("k"));
    EXPECT_EQ(depth, 255);
    EXPECT_EQ(console.Take().size(), 1u);
  }
}

TEST_F(CastTest, QueryIsAnsweredByItsProcessor) {
  LMJsonObjectPtr asked;
  auto answer = std::make_shared<Cast::Answer>(Good("yes"));
  caster->AddQueryProcessor("k", std::make_shared<Processor>(false, [&](const LMJsonObjectPtr& data) {
                              asked = data;
                              return answer;
                            }));
  // A dictionary reaches the processor as a JSON object, an LMJsonObject as the same pointer, and
  // a query without data as null.
  EXPECT_EQ(caster->Query("k", Dictionary<Text, Value>{{"score", 5}}), answer);
  EXPECT_EQ(asked->AsDictionary()->Get("score")->AsInt(), 5);
  auto json = std::make_shared<LMJsonObject>(5);
  caster->Query("k", json);
  EXPECT_EQ(asked, json);
  caster->Query("k");
  EXPECT_EQ(asked, nullptr);
  EXPECT_TRUE(answer->Success());
  EXPECT_EQ(answer->Result()->AsString(), "yes");

  // The key is taken, which is reported even though the new processor is null.
  EXPECT_THAT(
      [&] { caster->AddQueryProcessor("k", nullptr); },
      testing::ThrowsMessage<Exception>("System.InvalidOperationException: 已经有名为k的processor在之前注册了！"));
  caster->RemoveQueryProcessor("k");
  // A key without a processor gives a failed answer, not a null pointer.
  EXPECT_FALSE(caster->Query("k")->Success());
}

TEST_F(CastTest, FailedQueryTellsWhy) {
  auto fails = [](const LMJsonObjectPtr&) -> Cast::AnswerPtr { throw FormatException("bad"); };
  auto forgets = [](const LMJsonObjectPtr&) -> Cast::AnswerPtr { return nullptr; };
  caster->AddQueryProcessor("fails", std::make_shared<Processor>(false, fails));
  caster->AddQueryProcessor("forgets", std::make_shared<Processor>(false, forgets));
  caster->AddQueryProcessor("later", std::make_shared<Processor>(true, forgets));

  // The two texts tell the caller to change over: isSync when QueryAsync meets a synchronous
  // processor, isAsync when Query meets an asynchronous one.
  const std::string isSync = "名为key的请求为同步方法，请改用Query请求";
  const std::string isAsync = "名为key的请求为异步方法，请改用QueryAsync请求";
  struct Case {
    Delegate<Cast::AnswerPtr()> ask;
    Text error;
    std::vector<std::string> log;
  };
  // A missing processor leaves a log line but no error, and a null answer leaves neither. Errors
  // thrown by a processor and the wrong kind of query are logged and kept in the answer.
  const Case cases[] = {
      {[&] { return caster->Query("nobody"); }, nullptr, {"Info: 未注册名为nobody请求处理对象。"}},
      {[&] { return caster->Query("forgets"); }, nullptr, {}},
      {[&] { return caster->Query("fails"); }, "bad", {"Exception: bad"}},
      {[&] { return caster->Query("later"); }, isAsync, {"Exception: " + isAsync}},
      {[&] { return caster->QueryAsync("fails").Result(); }, isSync, {"Exception: " + isSync}},
  };
  for (const Case& test : cases) {
    Cast::AnswerPtr answer = test.ask();
    EXPECT_FALSE(answer->Success());
    EXPECT_EQ(answer->Exception() ? answer->Exception()->Message() : nullptr, test.error);
    // A failed answer still has a result to read, which holds nothing.
    ASSERT_TRUE(answer->Result());
    EXPECT_TRUE(answer->Result()->Raw().IsNone());
    EXPECT_EQ(console.Take(), test.log);
  }
  // An empty or null key is the caller's mistake and throws instead of giving a failed answer.
  EXPECT_THROW(caster->Query(""), ArgumentNullException);
  EXPECT_THROW(caster->QueryAsync(nullptr).Result(), ArgumentNullException);
}

TEST_F(CastTest, AnswerMayComeLater) {
  std::vector<Cast::AnswerPtr> pending;
  // Makes an answer without a result for each query and keeps it, so the test decides when they
  // are completed.
  caster->AddQueryProcessor("k", std::make_shared<Processor>(true, [&](const LMJsonObjectPtr&) {
                              return pending.emplace_back(std::make_shared<Cast::Answer>());
                            }));
  Task<Cast::AnswerPtr> task = caster->QueryAsync("k");
  Cast::AnswerPtr called;
  caster->QueryCallback("k", [&](const Cast::AnswerPtr& answer) { called = answer; });
  // A query without a callback is allowed, and completing its answer later must do no harm.
  caster->QueryCallback("k", nullptr);
  EXPECT_FALSE(task.IsCompleted());
  EXPECT_FALSE(called);

  auto result = Good(7);
  // The list is taken out first, so a query made by a continuation couldn't change it during the
  // loop. Setting the result completes the task and calls the callback without a frame in between.
  for (const auto& answer : std::exchange(pending, {})) answer->SetResult(result);
  ASSERT_TRUE(task.IsCompleted());
  EXPECT_EQ(task.Result()->RawResult(), result);
  ASSERT_TRUE(called);
  EXPECT_EQ(called->Result()->AsInt(), 7);
}

TEST_F(CastTest, AnswerMayComeFromAnotherThread) {
  caster->AddQueryProcessor("k", std::make_shared<Processor>(true, [&](const LMJsonObjectPtr&) {
                              const auto answer = std::make_shared<Cast::Answer>();
                              Forget(Workers::Run([answer] { answer->SetResult(Good(7)); }));
                              return answer;
                            }));
  // The worker may set the result before, during or after the subscription. The many rounds give
  // each order a chance, and the callback has to come on the main thread in all of them.
  for (int i = 0; i < 200; ++i) {
    int32_t called = 0;
    caster->QueryCallback("k", [&](const Cast::AnswerPtr& answer) {
      EXPECT_TRUE(MainThread::IsCurrent());
      called = answer->Result()->AsInt();
    });
    const Task<Cast::AnswerPtr> task = caster->QueryAsync("k");
    ASSERT_TRUE(RunUntil([&] { return called == 7 && task.IsCompleted(); })) << i;
    EXPECT_TRUE(task.Result()->Success());
  }
}

TEST_F(CastTest, GamesMayCastOnAnyThread) {
  // Runs on two threads at once. Both create casters under the same names and add and remove
  // listeners of "own", and every hundredth round one may clear a listener of the other thread.
  const auto play = [this] {
    for (int i = 0; i < 2000; ++i) {
      int32_t own = 0;
      const Action<> listener = [&own] { ++own; };
      const Text name = fmt::format("caster {}", i);
      Cast::Get(name)->Add("k", [] {});
      caster->Add("own", listener);
      caster->Remove("own", listener);
      if (i % 100 == 0) caster->Remove("own");
      caster->Send("k", i);
      EXPECT_TRUE(Cast::TrySend(name, "k"));
    }
  };
  std::atomic<int32_t> count = 0;
  caster->Add("k", [&] { ++count; });
  const Task<> other = Workers::Run(play);
  play();
  other.Wait();
  // Two threads with 2000 messages each make 4000, so no message was lost while the lists changed.
  EXPECT_EQ(count, 4000);
}

TEST_F(CastTest, HotCodeListensForTheAnswer) {
  auto answer = std::make_shared<Cast::Answer>();
  // The values are kept in arrays so that remove_Complete gets the very listener that add_Complete
  // got.
  const Value early[] = {Hears("early")}, late[] = {Hears("late")};
  auto call = [&](std::string_view method, std::span<const Value> listener) {
    TypeOf<IYieldableAndAwaitable>().FindMethod(method, 1)->Invoke(answer, listener);
  };
  call("add_Complete", early);
  call("add_Complete", late);
  call("remove_Complete", early);
  answer->SetResult(Good(7));
  EXPECT_THAT(heard, ElementsAre("late"));
}

TEST_F(CastTest, CastersGoByName) {
  // Passing false looks a caster up without creating it. TrySend and TryAdd don't create one
  // either, so the listener "lost" is dropped.
  EXPECT_FALSE(Cast::Get("other", false));
  EXPECT_FALSE(Cast::TrySend("other", "k"));
  Cast::TryAdd("other", "k", Hears("lost"));
  EXPECT_FALSE(Cast::Get("other", false));
  EXPECT_EQ(Cast::Default(), Cast::Get("__Default__"));
  EXPECT_NE(Cast::Default(), caster);

  Action<> listener = Hears("k");
  Cast::TryAdd("test", "Error", listener);
  EXPECT_TRUE(Cast::TrySend("test", Log::LogLevel::Error));
  Cast::TryRemove("test", Log::LogLevel::Error, listener);
  EXPECT_FALSE(Cast::TrySend("test", "Error"));
  EXPECT_THAT(heard, ElementsAre("k"));

  // Gives the same caster for every new name, so that one object ends up under two names.
  struct Same : Cast::ICasterFactory {
    explicit Same(Cast::ICasterPtr one) : caster(std::move(one)) {}
    Cast::ICasterPtr CreateInstance() override { return caster; }
    Cast::ICasterPtr caster;
  };
  Cast::SetInstance(std::make_shared<Same>(caster));
  EXPECT_EQ(Cast::Get("second name"), caster);
  caster->Add("k", listener);
  // Killing by pointer removes both names and the listeners.
  Cast::Kill(caster);
  // The factory is shared by all tests, so the usual one is put back; otherwise the next new name
  // would get this caster.
  Cast::SetInstance(std::make_shared<Impl::Cast::Default::CasterFactory>());
  EXPECT_FALSE(Cast::Get("test", false));
  EXPECT_FALSE(Cast::Get("second name", false));
  EXPECT_FALSE(caster->Send("k"));
}
