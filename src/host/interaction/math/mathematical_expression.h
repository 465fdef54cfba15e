#pragma once

#include <vector>

#include "engine/core/delegate.h"
#include "engine/core/dictionary.h"
#include "engine/core/text.h"

namespace Lumora::Nimbra::Math {

/// Calculates what a text such as "2*(x+1)" says. Numbers are floats, and names stand for variables.
///
///     MathematicalExpression expression;
///     expression.Evaluate("max(x, 2) % 3", {{"x", 7.f}});     // 1
///
/// It knows `+ - * / %`, parentheses, and the functions abs, pow, min, max, floor, ceil, round, sin, asin, cos, acos,
/// tan, atan, atan2 and sqrt, with angles in radians.
///
/// - An argument that is more than one number, name or call needs parentheses: "pow((x*2), 3)".
/// - A minus is a sign at the beginning, after "(" and after ",". Elsewhere the signed number needs parentheses:
///   "2*(-3)".
/// - Names of functions may be written in any letter case; "x" and "X" are two variables.
///
/// A mistake in the text throws an `ArgumentException`, or a `FormatException` for a number such as "1.2.3".
class MathematicalExpression {
  REFLECT()
 public:
  enum class TokenType { Number, Variable, Function, Parenthesis, Operator, NegativeSign, Comma, None };
  struct Token {
    REFLECT(struct)
    TokenType Type = TokenType::None;
    Engine::Text Value;        ///< The token's characters. The name of a function is in small letters.
    int32_t NumArguments = 0;  ///< The number of arguments that a function is called with.

    Engine::Text ToText() const;
  };
  using Tokens = std::vector<Token>;
  using Variables = Engine::Dictionary<Engine::Text, float>;
  using Evaluator = Engine::Delegate<float(const std::vector<float>&)>;

  /// With `doCache` the object keeps what it has read of each text, which is faster for texts that are calculated
  /// often.
  explicit MathematicalExpression(bool doCache = false);

  float Evaluate(std::string_view expression, const std::shared_ptr<Variables>& varValues = nullptr);
  HIDDEN float Evaluate(std::string_view expression, const Variables& varValues);
  /// Calculates tokens that `ShuntingYard` has put in order.
  float Evaluate(const Tokens& rpnTokens, const std::shared_ptr<Variables>& varValues = nullptr);
  /// The tokens in the order of the text.
  Tokens Tokenize(std::string_view expression) const;
  /// The tokens in the order of their calculation, with each operator after its operands.
  Tokens ShuntingYard(std::string_view expression) const;
  Tokens ShuntingYard(const Tokens& tokens) const;

  /// Adds a function that takes `numArguments` arguments, or any number when that is -1. A function that exists is only
  /// replaced with `force`; without it, `InvalidOperationException` is thrown.
  void AddFunction(std::string_view name, int32_t numArguments, Evaluator evaluator, bool force = false);

 private:
  /// The first argument stands at `arguments`.
  using KnownFunction = float (*)(const float* arguments, size_t count);
  struct Function {
    int32_t numArguments = 0;
    KnownFunction known = nullptr;  // or else:
    Evaluator evaluator;
  };
  /// A key of `Variables` that is found quickly when it is a single letter, as most are.
  struct VariableName {
    Engine::Text text;
    char letter = 0;  // 0 for a longer name
    operator std::string_view() const { return text; }
    friend bool operator==(const Engine::Text& key, const VariableName& name) {
      return name.letter ? key.Length() == 1 && *key.CString() == name.letter : key == name.text;
    }
  };
  /// Pushes a value, or replaces the uppermost ones by what it makes of them.
  struct Step {
    TokenType type;
    char sign = 0;
    float number = 0;
    VariableName variable;
    size_t count = 0;  // of arguments
    Function function;
  };
  struct Program {
    std::vector<Step> steps;
    size_t depth = 0;       // the most values that there are at a time
    bool callsOut = false;  // to functions of the caller's
  };

  const Function& FindFunction(const Engine::Text& name) const;
  const Function& FindFunction(const Token& call) const;  // one that takes so many arguments
  size_t CheckFunctionNumArguments(Tokens& tokens, size_t index) const;
  Program Compile(const Tokens& rpnTokens) const;
  static float Run(const Program& program, const Variables& varValues);

  Engine::Dictionary<Engine::Text, Function> _functions;
  bool _doCache;
  Engine::Dictionary<Engine::Text, std::shared_ptr<const Program>> _programs;  // by their texts
};

}  // namespace Lumora::Nimbra::Math
