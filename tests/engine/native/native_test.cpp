/*
 * Puts a small shell in place of the platform and checks the traffic both ways. Calls go out
 * through Native::Class and Native::Activity and answer at once. Messages come in through
 * Native::Send, which only queues them; MainThread::RunPosted then delivers them by object and
 * method name to the components, which note what they heard. The order matters in each test: send,
 * run what is posted, then look at the notes, the console or the reported errors.
 */
#include <thread>

#include <gmock/gmock.h>

#include "engine/core/guarded.h"
#include "engine/native/receivers.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/main_thread.h"
#include "support/console_lines.h"

namespace Engine {
namespace {

using Example::Receiver;
using Example::ShareListener;
using testing::ElementsAre;
using testing::HasSubstr;

/// Answers a call with its arguments, and with a message.
class Shell : public Native::IShell {
 public:
  // Sends its message before it returns, so that a test can see whether the message overtakes the
  // result of the call.
  struct Echo : NativeObject {
    Value Call(const Text& method, const Array<Value>& arguments) override {
      if (method != "echo") throw NativeException("There is no " + method);
      Native::Send("Receiver", "WithText", "answer");
      return arguments;
    }
  };
  NativeObjectPtr FindClass(const Text& name) override {
    // An unknown class is told by null, which Native::Class turns into an exception for its
    // caller.
    return name == "com.example.Echo" ? std::make_shared<Echo>() : nullptr;
  }
  NativeObjectPtr Activity() override { return std::make_shared<Echo>(); }
};

class NativeTest : public testing::Test {
 protected:
  NativeTest() { Native::Install(std::make_shared<Shell>()); }
  ~NativeTest() override {
    // Messages left over are delivered while the object still exists, so that none of them reaches
    // the next test.
    Native::Install(nullptr);
    MainThread::RunPosted();
    DestroyNow(object);
  }

  Ref<SceneObject> object = SceneObject::Create("Receiver");
  Ref<Receiver> receiver = object->AddComponent<Receiver>();
  ConsoleLines console;
};

TEST_F(NativeTest, ArgumentsKeepTheirTypes) {
  // 60.f, 60 and "60" look alike as text, so a shell that passed them through strings would lose
  // the difference.
  const auto echoed = Native::Class("com.example.Echo")->Call("echo", {60.f, 60, "60", true}).As<Array<Value>>();
  EXPECT_TRUE(echoed[0].Is<float>() && echoed[1].Is<int32_t>() && echoed[2].Is<Text>() && echoed[3].Is<bool>());
}

TEST_F(NativeTest, WhatTheShellLacksIsAnError) {
  EXPECT_THROW(Native::Class("com.example.Other"), NativeException);
  EXPECT_THROW(Native::Activity()->Call("other"), NativeException);
  Native::Install(nullptr);
  EXPECT_FALSE(Native::HasShell());
  EXPECT_THROW(Native::Class("com.example.Echo"), NativeException);
}

// The caller notes what it waits for only when the call has returned.
TEST_F(NativeTest, AnAnswerComesAfterTheCallThatCausedIt) {
  MainThread::Post([&] {
    Native::Activity()->Call("echo");
    EXPECT_THAT(receiver->heard, ElementsAre());
  });
  // Runs the posted call alone. The message that was sent during it waits for the next run.
  MainThread::RunPosted();
  EXPECT_THAT(receiver->heard, ElementsAre());
  MainThread::RunPosted();
  EXPECT_THAT(receiver->heard, ElementsAre("'answer'"));
}

TEST_F(NativeTest, MessagesFindTheOverloadThatLosesNothing) {
  // Null stands for no data and picks the overload without parameters if there is one, while an
  // empty text is data. "Plain" has no overload for text, so its data is dropped. "Hidden" is
  // private and is found all the same.
  const struct {
    const char* method;
    Text data;
    const char* heard;
  } cases[] = {
      {"Plain", nullptr, "plain"},   {"Plain", "lost", "plain"}, {"WithText", "a", "'a'"}, {"WithText", "", "''"},
      {"WithText", nullptr, "none"}, {"Both", nullptr, "plain"}, {"Both", "", "''"},       {"Hidden", "x", "'x'"}};
  for (const auto& [method, data, heard] : cases) {
    receiver->heard.clear();
    // Sent from another thread, as a platform may do. The join makes sure that the message is
    // queued before the run below, and the delivery stays on this thread.
    std::thread([&] { Native::Send("Receiver", method, data); }).join();
    MainThread::RunPosted();
    EXPECT_THAT(receiver->heard, ElementsAre(heard)) << method;
  }
  EXPECT_THAT(console.Take(), ElementsAre());
}

TEST_F(NativeTest, AMessageKnowsItsNumberToItsEnd) {
  Native::Send("Receiver", "Nests");
  MainThread::RunPosted();
  // "still there" means that the outer message got its number back after the inner one had been
  // delivered. Once both are over, the number is 0.
  EXPECT_THAT(receiver->heard, ElementsAre("plain", "still there"));
  EXPECT_EQ(Native::CurrentMessage(), 0u);
}

TEST_F(NativeTest, AMessageThatNobodyHearsIsTold) {
  // Text isn't turned into the number that this method takes, so the message counts as unheard,
  // just like one to an object that doesn't exist.
  Native::Send("Receiver", "Number", "1");
  Native::Send("Nobody", "Plain");
  MainThread::RunPosted();
  EXPECT_THAT(receiver->heard, ElementsAre());
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("'Number'"), HasSubstr("'Nobody'")));
}

TEST_F(NativeTest, AFailingReceiverIsReportedAndTheOthersHearTheMessage) {
  auto second = object->AddComponent<Receiver>();
  std::vector<std::string> errors;
  // Kept in a variable so that the same handler can be taken off again, because it refers to a
  // local list.
  const Action<ErrorPtr> note = [&](const ErrorPtr& error) { errors.push_back(error->Message().String()); };
  UnhandledError() += note;
  Native::Send("Receiver", "Fails");
  Native::Send("Receiver", "Plain");
  MainThread::RunPosted();
  UnhandledError() -= note;
  // Both receivers sit on one object and each throws, so the second was called in spite of the
  // first. The next message arrives as well.
  EXPECT_THAT(errors, ElementsAre("out of order", "out of order"));
  EXPECT_THAT(second->heard, ElementsAre("plain"));
}

TEST_F(NativeTest, TheShellCallsListenersByName) {
  auto listener = std::make_shared<ShareListener>();
  // Listeners are called directly, without the queue, and give their result back.
  EXPECT_EQ(listener->Call("onShare", {22, "done"}).As<int32_t>(), 23);
  EXPECT_EQ(listener->shared, "22 done");
  // Too few arguments and arguments of the wrong type are different errors.
  EXPECT_THROW(listener->Call("onShare", {22}), NativeException);
  EXPECT_THROW(listener->Call("onShare", {"x", "y"}), InvalidCastException);
}

}  // namespace
}  // namespace Engine
