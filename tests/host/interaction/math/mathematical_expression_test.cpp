/*
 * Checks a calculator that turns a text into tokens, puts them into postfix order and evaluates
 * them with the caller's variables and functions. Tables of texts fix both the results and the
 * kinds of error, including odd inputs whose result might otherwise change unnoticed. The later
 * tests enter at the steps in between, with tokens from Tokenize or made by hand.
 */
#include "host/interaction/math/mathematical_expression.h"

#include <gmock/gmock.h>

namespace Lumora::Nimbra::Math {
namespace {

using namespace Engine;
using testing::HasSubstr;

// Variables keep their case, so x and X differ. The names x2 and e3 show that digits belong to a
// name, and that "1e3" is no exponent.
const MathematicalExpression::Variables kVariables = {{"x", 2.f}, {"X", 5.f}, {"x2", 7.f}, {"e3", 9.f}, {"速度", 4.f}};

TEST(MathematicalExpression, CalculatesTexts) {
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  // Operands without an operator between them leave the last one as the result: "2 3" gives 3,
  // "2x" gives x = 2, and "1e3" is 1 followed by e3 = 9. Halves are rounded to the even neighbour,
  // so 2.5 becomes 2 and -3.5 becomes -4.
  const std::pair<const char*, float> cases[] = {
      {"1+2*3", 7},
      {"(1+2)*3", 9},
      {"8-2-1", 5},
      {"8/2/2", 2},
      {"-7%4", -3},
      {"-3*2", -6},
      {"max(1,-2)", 1},
      {"(-3)", -3},
      {"-(2+3)", -5},
      {"2*(-3)", -6},
      {" SIN(0) + X - x ", 3},
      {"atan2(1,1)", 0.7853982f},
      {"x2", 7},
      {"速度*2", 8},
      {"min()", 0},
      {"min(3,1,2)", 1},
      {"pow((x*2),3)", 64},
      {"pow(abs(-2),max(1,3))", 8},
      {"1/0", kInfinity},
      {"round(2.5)", 2},
      {"round(-3.5)", -4},
      {"floor(-1.5)+ceil(1.5)", 0},
      {"2 3", 3},
      {"2x", 2},
      {".5+5.", 5.5f},
      {"1e3", 9}};
  MathematicalExpression once;
  // Both objects go through all texts, so anything left over from one calculation would spoil the
  // next.
  MathematicalExpression cached(true);
  for (const auto& [text, result] : cases) {
    SCOPED_TRACE(text);
    EXPECT_FLOAT_EQ(once.Evaluate(text, kVariables), result);
    EXPECT_FLOAT_EQ(cached.Evaluate(text, kVariables), result);
  }
  for (const char* text : {"sqrt(-1)", "5%0", "acos(2)"}) EXPECT_TRUE(std::isnan(once.Evaluate(text))) << text;
}

template <class Error>
void ExpectError(std::string_view text, std::string_view message) {
  MathematicalExpression expression;
  try {
    expression.Evaluate(text, kVariables);
    ADD_FAILURE() << text << " has a result";
  } catch (const Error& error) {
    // The catch above also accepts subclasses, so the name is compared to pin down the exact type.
    EXPECT_EQ(error.TypeName(), TypeOf<Error>().FullName()) << text;
    EXPECT_THAT(error.Message().String(), HasSubstr(std::string(message))) << text;
  }
}

TEST(MathematicalExpression, RefusesMistakes) {
  // A sign is accepted at the start, after an opening bracket or after a comma, but not after
  // another operator. Hence "2*-3" fails while "2*(-3)" works. The empty message matches whatever
  // the error says.
  for (const char* text : {"", "1+", "1+)", "2*-3", "2--3", "--3", "1,2"}) {
    ExpectError<ArgumentOutOfRangeException>(text, "");
  }
  for (const char* text : {"1.2.3", ".", "٣"}) ExpectError<FormatException>(text, "");
  // "sin (0)" shows that a function name must touch its bracket; with a space it is looked up as a
  // variable. Function names are reported in lower case.
  const std::pair<const char*, const char*> cases[] = {
      {"a_b", "Wrong character: \"_\""},
      {"sin(1", "Mismatched parentheses"},
      {"sin (0)", "couldn't evaluate variable: sin, please check your varValues"},
      {"pow(2)", "function \"pow\"NumArguments mismatch! expect: 2, actual: 1."},
      {"pow(x*2,3)", "function \"pow\"NumArguments mismatch! expect: 2, actual: 3."},
      {"Foo(1)",
       "the function \"foo\" is not supported, you can add your custom function by calling \"AddFunction()\" Method."}};
  for (const auto& [text, message] : cases) ExpectError<ArgumentException>(text, message);
}

TEST(MathematicalExpression, TakesFunctionsOfTheCaller) {
  MathematicalExpression expression(true);
  const auto times = [](float factor) { return [factor](const std::vector<float>& x) { return x[0] * factor; }; };
  expression.AddFunction(" Double ", 1, times(2));
  // Names are trimmed and compared without case, so " Double " already holds this one. Replacing
  // it takes the explicit true below.
  EXPECT_THROW(expression.AddFunction("double", 1, times(3)), InvalidOperationException);
  EXPECT_EQ(expression.Evaluate("double(4)"), 8);
  expression.AddFunction("double", 1, times(3), true);
  EXPECT_EQ(expression.Evaluate("DOUBLE(4)"), 12);
  // A function may calculate something itself with the same object.
  expression.AddFunction(
      "inner", 1, [&](const std::vector<float>& x) { return expression.Evaluate("y+1", {{"y", x[0]}}); });
  // inner(4) gives 4 + 1 = 5 and the whole 2 * 5 - 1 = 9. The 2 is still waiting while the inner
  // text is evaluated, so the two calculations must not share their operands.
  EXPECT_EQ(expression.Evaluate("2*inner(4)-1"), 9);
}

TEST(MathematicalExpression, ShowsItsSteps) {
  const MathematicalExpression expression;
  const auto textOf = [](const MathematicalExpression::Tokens& tokens) {
    std::string text;
    for (const auto& token : tokens) text += token.Value.String() + " ";
    return text;
  };
  const auto tokens = expression.Tokenize("Pow(x, -(2))");
  EXPECT_EQ(textOf(tokens), "pow ( x , - ( 2 ) ) ");
  EXPECT_EQ(tokens[0].ToText(), "Function: pow");
  EXPECT_EQ(tokens[0].NumArguments, 2);
  EXPECT_EQ(tokens[4].Type, MathematicalExpression::TokenType::NegativeSign);
  // Brackets and commas are gone. The sign follows the 2 it belongs to, and pow comes after both
  // of its arguments.
  EXPECT_EQ(textOf(expression.ShuntingYard(tokens)), "x 2 - pow ");
}

TEST(MathematicalExpression, BearsTextsThatNestWithoutEnd) {
  // Deep enough that one nested call per bracket could exhaust the stack.
  constexpr int kDepth = 20'000;
  std::string text;
  for (int i = 0; i < kDepth; ++i) text += "abs(";
  text += "-1" + std::string(kDepth, ')');
  EXPECT_EQ(MathematicalExpression().Evaluate(text), 1);
  // Half of the 100,002 characters are 12,500 times "abs(" and a single "a", with no bracket
  // closed.
  EXPECT_THROW(MathematicalExpression().Evaluate(std::string_view(text).substr(0, text.size() / 2)), ArgumentException);
}

// What a caller made itself can be as wrong as a text.
TEST(MathematicalExpression, ChecksTokensOfTheCaller) {
  using Type = MathematicalExpression::TokenType;
  MathematicalExpression expression;
  // Here no tokenizer has counted the arguments, so the evaluation itself must refuse a pow
  // without operands and a negative count.
  EXPECT_THROW(expression.Evaluate(MathematicalExpression::Tokens{{Type::Function, "pow", 0}}), ArgumentException);
  EXPECT_THROW(expression.Evaluate(MathematicalExpression::Tokens{{Type::Function, "min", -5}}), ArgumentException);
  EXPECT_THROW(expression.ShuntingYard(MathematicalExpression::Tokens{{Type::None, "?", 0}}), ArgumentException);
}

}  // namespace
}  // namespace Lumora::Nimbra::Math
