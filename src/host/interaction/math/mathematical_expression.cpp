/*
 * Calculates the value of a text in four stages: `Tokenize` splits it and counts the arguments of
 * calls, `ShuntingYard` puts operators behind their operands, `Compile` turns the tokens into
 * checked steps, and `Run` carries these out on a stack of floats. Variables are looked up only in
 * `Run`, so one program serves different values. With caching, finished programs are kept by their
 * texts. They hold copies of the functions they call, so a change of the function table has to
 * empty the cache.
 */
#include "host/interaction/math/mathematical_expression.h"

#include <algorithm>
#include <cmath>

#include <hb.h>

#include "engine/core/enum.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"

namespace Lumora::Nimbra::Math {
namespace {

using namespace Engine;
using Expression = MathematicalExpression;
using Token = Expression::Token;
using Tokens = Expression::Tokens;
using TokenType = Expression::TokenType;

constexpr std::string_view kOperators = "+-*/%";
int32_t PrecedenceOf(const Token& token) { return token.Value == "+" || token.Value == "-" ? 2 : 3; }
bool IsOperator(std::string_view text) {
  return text.size() == 1 && kOperators.find(text[0]) != std::string_view::npos;
}

float Combine(char sign, float a, float b) {
  switch (sign) {
    case '+': return a + b;
    case '-': return a - b;
    case '*': return a * b;
    case '/': return a / b;
    // The result has the sign of the first operand, and fractions are allowed: -7 % 3 is -1, and
    // 5.5 % 2 is 1.5.
    default: return std::fmod(a, b);
  }
}

/// Whether the operator `top`, which stands further left, is calculated before `next`.
bool ComesFirst(const Token& top, const Token& next) {
  // Equal precedence counts as first, so operators group from the left: "8-3-2" is 3 and not 7.
  // The test of the type keeps parentheses and functions out, since `PrecedenceOf` would give them
  // 3.
  return top.Type == TokenType::Operator && PrecedenceOf(next) <= PrecedenceOf(top);
}

/// Angles and powers are computed in double and rounded back, so that every machine gets the same floats.
template <double (*Function)(double)>
float Rounded(const float* x, size_t) {
  return static_cast<float>(Function(static_cast<double>(x[0])));
}
template <double (*Function)(double, double)>
float Rounded(const float* x, size_t) {
  return static_cast<float>(Function(static_cast<double>(x[0]), static_cast<double>(x[1])));
}

// A `numArguments` of -1 allows any number of arguments. The functions with a fixed number ignore
// the count they are given and read `x[0]` or `x[1]` directly; they rely on `FindFunction` having
// compared the call's count with this table.
struct {
  const char* name;
  int32_t numArguments;
  float (*function)(const float*, size_t);
} constexpr kFunctions[] = {
    {"abs", 1, &Rounded<std::fabs>},
    {"pow", 2, &Rounded<std::pow>},
    {"min", -1, [](const float* x, size_t count) { return count == 0 ? 0 : *std::min_element(x, x + count); }},
    {"max", -1, [](const float* x, size_t count) { return count == 0 ? 0 : *std::max_element(x, x + count); }},
    {"floor", 1, &Rounded<std::floor>},
    {"ceil", 1, &Rounded<std::ceil>},
    {"round", 1, &Rounded<std::nearbyint>},  // halves go to the even neighbour
    {"sin", 1, &Rounded<std::sin>},
    {"asin", 1, &Rounded<std::asin>},
    {"cos", 1, &Rounded<std::cos>},
    {"acos", 1, &Rounded<std::acos>},
    {"tan", 1, &Rounded<std::tan>},
    {"atan", 1, &Rounded<std::atan>},
    {"atan2", 2, &Rounded<std::atan2>},
    {"sqrt", 1, &Rounded<std::sqrt>}};

constexpr size_t kMostPrograms = 1000;

enum class Letter { None, Letter, Digit };
Letter KindOf(char32_t character) {
  if (character < 0x80) {
    if (character >= '0' && character <= '9') return Letter::Digit;
    // Setting this bit turns "A" to "Z" into small letters and moves no other ASCII character into
    // that range. An underscore is therefore no letter, and `DetermineType` throws for it.
    const char32_t small = character | 0x20;
    return small >= 'a' && small <= 'z' ? Letter::Letter : Letter::None;
  }
  switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), character)) {
    case HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_MODIFIER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_OTHER_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_TITLECASE_LETTER:
    case HB_UNICODE_GENERAL_CATEGORY_UPPERCASE_LETTER: return Letter::Letter;
    case HB_UNICODE_GENERAL_CATEGORY_DECIMAL_NUMBER: return Letter::Digit;
    default: return Letter::None;
  }
}

// A point counts as part of a number, so ".5" is one token. A minus is an operator here; whether
// it is a sign depends on the token before it, which `Tokenize` looks at.
TokenType DetermineType(char32_t character) {
  if (Unicode::IsWhiteSpace(character)) return TokenType::None;
  const Letter kind = KindOf(character);
  if (kind == Letter::Letter) return TokenType::Variable;
  if (kind == Letter::Digit || character == '.') return TokenType::Number;
  if (character == '(' || character == ')') return TokenType::Parenthesis;
  if (character == ',') return TokenType::Comma;
  std::string text;
  Unicode::Append(text, character);
  if (IsOperator(text)) return TokenType::Operator;
  throw ArgumentException(fmt::format("Wrong character: \"{}\"", text));
}

template <class T>
T Pop(std::vector<T>& stack) {
  // `PopToParenthesis` relies on this exception to end its loop when no parenthesis is open, as
  // for the text "1)".
  if (stack.empty()) throw ArgumentOutOfRangeException("index");
  T top = std::move(stack.back());
  stack.pop_back();
  return top;
}

/// Moves tokens to the output until the innermost open parenthesis is on top of the stack.
void PopToParenthesis(Tokens& stack, Tokens& output) {
  while (stack.empty() || !(stack.back().Value == "(")) output.push_back(Pop(stack));
}

}  // namespace

Text Expression::Token::ToText() const { return fmt::format("{}: {}", Enum(Type).Name(), Value); }

Expression::MathematicalExpression(bool doCache) : _doCache(doCache) {
  for (const auto& [name, numArguments, function] : kFunctions) _functions[name] = {numArguments, function, nullptr};
}

void Expression::AddFunction(std::string_view name, int32_t numArguments, Evaluator evaluator, bool force) {
  if (!evaluator) throw ArgumentNullException("evaluator");
  // `Tokenize` puts the names of functions in small letters too, so a key in any other form would
  // never be found.
  const Text key = Unicode::ToLower(Unicode::Trim(name));
  if (!force && _functions.Find(key)) {
    throw InvalidOperationException(fmt::format(
        "function \"{}\" is already exists, to replace it, you must specify argument \"force\" equals \"true\"", key));
  }
  _functions[key] = {numArguments, nullptr, std::move(evaluator)};
  // Cached programs contain copies of the functions, and would go on calling the one that was
  // replaced.
  _programs.Clear();
}

const Expression::Function& Expression::FindFunction(const Text& name) const {
  if (const Function* found = _functions.Find(name)) return *found;
  throw ArgumentException(fmt::format(
      "the function \"{}\" is not supported, you can add your custom function by calling "
      "\"AddFunction()\" Method.",
      name));
}

const Expression::Function& Expression::FindFunction(const Token& call) const {
  const Function& function = FindFunction(call.Value);
  // "pow(2)" arrives here with a count of 1 where 2 is expected, and throws.
  if (function.numArguments == -1 || function.numArguments == call.NumArguments) return function;
  throw ArgumentException(fmt::format("function \"{}\"NumArguments mismatch! expect: {}, actual: {}.", call.Value,
                                      function.numArguments, call.NumArguments));
}

float Expression::Evaluate(std::string_view expression, const std::shared_ptr<Variables>& varValues) {
  return Evaluate(expression, varValues ? *varValues : Variables());
}
float Expression::Evaluate(const Tokens& rpnTokens, const std::shared_ptr<Variables>& varValues) {
  return Run(Compile(rpnTokens), varValues ? *varValues : Variables());
}
float Expression::Evaluate(std::string_view expression, const Variables& varValues) {
  if (!_doCache) return Run(Compile(ShuntingYard(expression)), varValues);
  const auto* known = _programs.Find(expression);
  if (!known) {
    // The program is complete before the table is touched, so a text with a mistake leaves no
    // entry behind.
    auto program = std::make_shared<const Program>(Compile(ShuntingYard(expression)));
    // A full table is emptied as a whole, which limits its memory without a record of what was
    // used last. This has to come before the insertion, or the new program would be lost as well.
    if (_programs.Count() == kMostPrograms) _programs.Clear();
    known = &(_programs[expression] = std::move(program));
  }
  // Built-in functions can't reach this object, so the program may be used where it lies. A
  // function added by the caller may call `AddFunction` or `Evaluate` and so clear the table
  // during the run; the copied pointer keeps the program alive until it ends.
  if (!(*known)->callsOut) return Run(**known, varValues);
  const std::shared_ptr<const Program> kept = *known;  // the function may change the table
  return Run(*kept, varValues);
}

Tokens Expression::ShuntingYard(std::string_view expression) const { return ShuntingYard(Tokenize(expression)); }

Tokens Expression::Tokenize(std::string_view expression) const {
  Tokens tokens;
  while (!expression.empty()) {
    std::string_view rest = expression;
    TokenType type = DetermineType(Unicode::Next(rest));
    if (type == TokenType::None) {
      expression = rest;
      continue;
    }
    // A number grows by digits and points, a name by letters and digits.
    while ((type == TokenType::Number || type == TokenType::Variable) && !rest.empty()) {
      std::string_view after = rest;
      const char32_t next = Unicode::Next(after);
      const TokenType nextType = DetermineType(next);
      // "x2" is one name, but "2x" is a number and then a name. The point is excluded because its
      // type is `Number` too, and it would otherwise become part of a name.
      const bool grows = type == TokenType::Number
                             ? nextType == TokenType::Number
                             : nextType == TokenType::Variable || (nextType == TokenType::Number && next != '.');
      if (!grows) break;
      rest = after;
    }
    Text value = expression.substr(0, expression.size() - rest.size());
    expression = rest;
    // The parenthesis must follow at once: in "sin (x)", `sin` is a variable. Only names of
    // functions change to small letters; variables keep their case.
    if (type == TokenType::Variable && rest.starts_with('(')) {
      type = TokenType::Function;
      value = Unicode::ToLower(value);
    }
    if (value == "-") {
      // A minus subtracts only after something that ends an operand. In "x-1" it is an operator,
      // in "(-1)" a sign.
      const bool isBinary =
          !tokens.empty() && (tokens.back().Type == TokenType::Number || tokens.back().Type == TokenType::Variable ||
                              tokens.back().Value == ")");
      if (!isBinary) type = TokenType::NegativeSign;
    }
    tokens.push_back({type, std::move(value)});
  }
  for (size_t i = 0; i < tokens.size(); ++i) {
    // The returned index is that of the call's last parenthesis, so calls inside it, which are
    // counted already, aren't visited again.
    if (tokens[i].Type == TokenType::Function) i = CheckFunctionNumArguments(tokens, i);
  }
  return tokens;
}

/// Counts the arguments of a call and of those inside it, and returns the place of its last parenthesis. The count is
/// that of the operands between the call's own parentheses, whatever stands between them. Texts come from outside and
/// may nest as deeply as they like, so the open calls are kept in a list.
size_t Expression::CheckFunctionNumArguments(Tokens& tokens, size_t index) const {
  // `depth` is the number of plain parentheses open within the call. Such a group counts once,
  // when its outermost one closes: "pow((x*2), 3)" has 2 operands, while "pow(x*2, 3)" has 3 and
  // is refused.
  struct Call {
    size_t index;
    int32_t depth = 0;
    int32_t count = 0;
  };
  std::vector<Call> calls;
  const auto open = [&] {
    FindFunction(tokens[index].Value);
    calls.push_back({index++});  // and past its parenthesis
  };
  // A finished call is itself an operand of the call round it. In "max(x, pow(2, 3))", `pow` gets
  // 2, and its end raises the count of `max` from 1 to 2.
  const auto close = [&] {
    const Call call = Pop(calls);
    tokens[call.index].NumArguments = call.count;
    FindFunction(tokens[call.index]);
    if (!calls.empty()) ++calls.back().count;
  };
  open();
  while (++index < tokens.size()) {
    // This reference is invalid once `open` or `close` has changed the list, so it mustn't be used
    // after them.
    Call& call = calls.back();
    const Token& token = tokens[index];
    if (token.Type == TokenType::Function) {
      open();
    } else if (token.Value == "(") {
      ++call.depth;
    } else if (token.Value == ")") {
      if (call.depth == 0) {
        close();
        if (calls.empty()) return index;
      } else if (--call.depth == 0) {
        ++call.count;
      }
    } else if (call.depth == 0 && (token.Type == TokenType::Number || token.Type == TokenType::Variable)) {
      ++call.count;
    }
  }
  while (!calls.empty()) close();  // that a parenthesis is missing shows later
  return index;
}

// Operators wait on the stack until one that doesn't come after them, a parenthesis, a comma or
// the end sends them out. "2*(x+1)" becomes 2, x, 1, +, *.
Tokens Expression::ShuntingYard(const Tokens& tokens) const {
  Tokens output, stack;
  for (const Token& token : tokens) {
    switch (token.Type) {
      case TokenType::Number:
      case TokenType::Variable: output.push_back(token); break;
      case TokenType::Function: stack.push_back(token); break;
      case TokenType::Parenthesis:
        if (token.Value == "(") {
          stack.push_back(token);
        } else {
          PopToParenthesis(stack, output);
          stack.pop_back();
          // The function was pushed just before its parenthesis, so it is now on top and follows
          // its arguments into the output.
          if (!stack.empty() && stack.back().Type == TokenType::Function) output.push_back(Pop(stack));
        }
        break;
      case TokenType::Operator:
      case TokenType::NegativeSign:
        if (!IsOperator(token.Value)) throw ArgumentException("Wrong token: " + token.ToText());
        while (!stack.empty() && stack.back().Type == TokenType::NegativeSign) output.push_back(Pop(stack));
        while (!stack.empty() && ComesFirst(stack.back(), token)) output.push_back(Pop(stack));
        // Waiting signs have gone out by now, so a sign binds more tightly than any operator:
        // "-x*2" becomes x, the sign, 2, *.
        stack.push_back(token);
        break;
      // Ends the argument but leaves the parenthesis open for the next one. In "max(-x, 2)" the
      // sign must go out here, or it would be applied to 2.
      case TokenType::Comma: PopToParenthesis(stack, output); break;
      default: throw ArgumentException("Wrong token: " + token.ToText());
    }
  }
  while (!stack.empty()) {
    if (stack.back().Value == "(") throw ArgumentException("Mismatched parentheses");
    output.push_back(Pop(stack));
  }
  return output;
}

Expression::Program Expression::Compile(const Tokens& rpnTokens) const {
  Program program;
  // Follows how many values the stack will hold, without calculating them. For "2*(x+1)" it goes
  // 1, 2, 3, 2, 1, so `depth` is 3. `Run` has no checks of its own and depends on this.
  size_t values = 0;
  const auto take = [&](size_t count) {
    if (count > values) throw ArgumentOutOfRangeException("index");
    values -= count;
  };
  for (const Token& token : rpnTokens) {
    Step step{token.Type};
    switch (token.Type) {
      case TokenType::Number: step.number = Numbers::ParseFloat(token.Value); break;
      case TokenType::Variable:
        step.variable = {token.Value, token.Value.Length() == 1 ? *token.Value.CString() : '\0'};
        break;
      case TokenType::Function:
        step.function = FindFunction(token);
        program.callsOut |= !step.function.known;
        // A negative count, possible in tokens built by a caller, becomes huge here and is refused
        // by `take`.
        step.count = static_cast<size_t>(token.NumArguments);
        take(step.count);
        break;
      case TokenType::Operator:
        if (!IsOperator(token.Value)) throw ArgumentException("Wrong token: " + token.ToText());
        step.sign = token.Value.View()[0];
        take(2);
        break;
      case TokenType::NegativeSign: take(1); break;
      // Skips the lines below the switch, so that these tokens neither make a step nor count as a
      // value.
      default: continue;
    }
    program.depth = std::max(program.depth, ++values);
    program.steps.push_back(std::move(step));
  }
  // Something must be left as the result; an empty text throws here.
  take(1);
  return program;
}

float Expression::Run(const Program& program, const Variables& varValues) {
  // Up to 16 values at a time need no allocation. `depth` is the true maximum, so `top` never
  // passes the end of either buffer.
  float few[16];
  std::vector<float> many;
  float* top = few;  // behind the uppermost value
  if (program.depth > std::size(few)) {
    many.resize(program.depth);
    top = many.data();
  }
  for (const Step& step : program.steps) {
    switch (step.type) {
      case TokenType::Number: *top++ = step.number; break;
      case TokenType::Variable: {
        const float* value = varValues.Find(step.variable);
        if (!value) {
          throw ArgumentException(
              fmt::format("couldn't evaluate variable: {}, please check your varValues", step.variable.text));
        }
        *top++ = *value;
        break;
      }
      case TokenType::Function: {
        // The arguments lie side by side in their order, and the result takes the place of the
        // first. Without arguments it is simply pushed, which `depth` allows for.
        float* arguments = top - step.count;
        *arguments = step.function.known ? step.function.known(arguments, step.count)
                                         : step.function.evaluator(std::vector<float>(arguments, top));
        top = arguments + 1;
        break;
      }
      case TokenType::Operator:
        --top;
        // The right operand was pushed last: for "5-3", `top[-1]` is 5 and `*top` is 3.
        top[-1] = Combine(step.sign, top[-1], *top);
        break;
      // Only `NegativeSign` gets here, as `Compile` makes no steps of the remaining types.
      default: top[-1] = -top[-1]; break;
    }
  }
  return top[-1];
}

}  // namespace Lumora::Nimbra::Math
