/*
 * Plays a C# guest that awaits web requests, and checks where its code goes on: "here" after an
 * await, "elsewhere" in a listener. The server holds one answer back and is released between
 * turns, while frames are stepped to bring the awaiting code home.
 */
#include <gtest/gtest.h>

#include "engine/hot/guest.h"
#include "engine/scene/frame.h"
#include "engine/tasks/task.h"
#include "host/base/installation.h"
#include "host/launch/app_startup.h"
#include "support/turns.h"
#include "support/web_server.h"

namespace Engine::Hot {
namespace {

TEST(HotCode, AwaitsRequestsOnTheMainThreadAndHearsOfThemOnAWorker) {
  const Installation app;
  WebServer server;
  server.Serve("/news", {.body = "sunny"});
  server.Serve("/scores", {.body = "too good", .status = 409, .stallsHead = true});
  AppStartup::RegisterServices();
  Guest guest(CompileGuestFiles("tests/host/launch/Requests.cs"));

  const auto played = guest.Call("Online", "Play", {server.Url("/news"), server.Url("/scores")}).As<Task<>>();
  ASSERT_TRUE(RunUntil([&] {
    server.Release();  // between turns, so that the listener is there before the answer
    Frame::Step(0.01f);
    return played.IsCompleted();
  }));
  played.Wait();
  // Status 409 still delivers its body, while 999 comes with an exception.
  EXPECT_EQ(guest.printed,
            "start here; 200 sunny here; heard 409 elsewhere; saved 409 here; too good here; 999 "
            "LMServerRequestException here; ");
  // The blank in the child's name must reach the server escaped as %20.
  EXPECT_EQ(server.Requests("GET").at(0).target, "/news?for=Mia%20Li");
  EXPECT_EQ(server.Requests("POST").at(0).body, R"({"child":"Mia","stars":3})");
}

}  // namespace
}  // namespace Engine::Hot
