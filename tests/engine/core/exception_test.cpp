/*
 * Checks exceptions that can be kept as a shared pointer, thrown again with their own type and
 * chained to an inner error. Their messages and full texts are compared, including the stack
 * trace. The last tests turn to the use of empty shared pointers, which has to throw, and to the
 * console, which hands each line to one replaceable handler.
 */
#include "engine/core/exception.h"

#include <gmock/gmock.h>

#include "engine/core/console.h"

namespace Engine {
namespace {

using testing::HasSubstr;

TEST(Exception, TellsMessagesAsHotCodeExpectsThem) {
  // An exception without a text gets a default one, and the parameter's name follows on a line of
  // its own.
  const std::pair<ErrorPtr, std::string_view> cases[] = {
      {Exception("Own text").Share(), "Own text"},
      {Exception().Share(), "Exception of type 'System.Exception' was thrown."},
      {NullReferenceException().Share(), "Object reference not set to an instance of an object."},
      {ArgumentNullException("path").Share(), "Value cannot be null.\nParameter name: path"},
      {ArgumentException("Too long", "name").Share(), "Too long\nParameter name: name"},
      {ArgumentOutOfRangeException("index").Share(),
       "Specified argument was out of the range of valid values.\nParameter name: index"},
  };
  for (const auto& [error, message] : cases) EXPECT_EQ(error->Message(), message);
}

TEST(Exception, StaysWhatItIsWhenKeptAndThrownAgain) {
  ErrorPtr kept;
  try {
    throw ObjectDisposedException("Gone", FormatException("Why").Share());
  } catch (...) {
    kept = CurrentError();
  }
  try {
    // The pointer is to the common base, yet what is thrown has to be the original type, or the
    // handler for InvalidOperationException wouldn't catch it.
    kept->Throw();
  } catch (const InvalidOperationException& error) {
    EXPECT_EQ(error.TypeName(), "System.ObjectDisposedException");
    EXPECT_EQ(error.InnerException()->Message(), "Why");
    EXPECT_STREQ(error.what(), "System.ObjectDisposedException: Gone");
  }
}

TEST(Exception, TellsOnlySomeOfVeryManyInnerErrors) {
  ErrorPtr chain = FormatException("first").Share();
  // The inner error comes with its own trace, and the outer one's trace follows only after the end
  // mark.
  EXPECT_THAT(InvalidOperationException("outer", chain).ToText().String(),
              testing::ContainsRegex("outer ---> System.FormatException: first\n(  at .*\n)+"
                                     "  --- End of inner exception stack trace ---\n  at "));
  // Each round wraps the one before, so level 999 is the outermost. Level 990 is still near enough
  // to be told and level 900 isn't, which keeps the text of a long chain short.
  for (int i = 0; i < 1000; ++i) chain = InvalidOperationException(fmt::format("level {}.", i), chain).Share();
  const std::string text = chain->ToText().String();
  EXPECT_THAT(text, HasSubstr("level 990."));
  EXPECT_THAT(text, testing::Not(HasSubstr("level 900.")));
}

TEST(Exception, ForeignErrorsKeepTheirText) {
  try {
    throw std::runtime_error("from elsewhere");
  } catch (...) {
    // An error from outside the engine's own types is wrapped, with what() as its message.
    EXPECT_EQ(CurrentError()->Message(), "from elsewhere");
  }
}

TEST(EmptyPointer, ThrowsWhenItIsUsed) {
  const std::shared_ptr<std::string> none;
  // The standard leaves this undefined for an empty shared_ptr, but here it has to end in an
  // exception that can be caught.
  EXPECT_THROW((void)none->size(), NullReferenceException);
  EXPECT_THROW((void)std::string(*none), NullReferenceException);
}

TEST(Console, HandsLinesToItsHandler) {
  std::vector<Console::Line> lines;
  // The handler refers to the local list, so the earlier one must be back in place before the test
  // returns.
  Console::Handler before = Console::SetHandler([&](const Console::Line& line) { lines.push_back(line); });
  Console::Info(5);
  Console::Warning("careful");
  Console::Error(nullptr);
  Console::Exception(FormatException("odd", OverflowException("deep").Share()));
  Console::SetHandler(before);

  // Stops the test here if lines are missing, as those below are reached by index.
  ASSERT_EQ(lines.size(), 4u);
  EXPECT_EQ(lines[0].text, "5");
  EXPECT_EQ(lines[1].level, Console::Level::Warning);
  EXPECT_EQ(lines[2].text, "Null");
  EXPECT_EQ(lines[3].error->Message(), "odd");
  EXPECT_THAT(lines[3].text.String(), testing::StartsWith("System.FormatException: odd"));
  EXPECT_THAT(lines[3].text.String(), HasSubstr("System.OverflowException: deep"));
  // TEST makes a class of the suite's and the test's names, and its TestBody is the method in the
  // trace.
  EXPECT_THAT(lines[3].text.String(), HasSubstr("  at Engine.Console_HandsLinesToItsHandler_Test:TestBody ()"));
}

}  // namespace
}  // namespace Engine
