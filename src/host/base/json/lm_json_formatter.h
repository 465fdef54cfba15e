#pragma once

#include "host/base/json/lm_json_options.h"

namespace Lumora::Corla {

/// Lays compact JSON out over several lines. Objects in a list stay on the bracket's line: "[{", "}, {", "}]".
class LMJsonFormatter {
  REFLECT()
 public:
  LMJsonFormatter(Engine::Text str, LMJsonOptionsPtr options);
  Engine::Text Format();

 private:
  HIDDEN void BreakLine();
  HIDDEN void Close();
  HIDDEN bool IsNext(char c) const;
  HIDDEN bool IsPrevious(char c) const;

  Engine::Text _json;
  LMJsonOptionsPtr _options;
  HIDDEN size_t _currentIndex = 0;
  HIDDEN int _indent = 0;
  HIDDEN std::string _quoteStack;
  HIDDEN std::string _builder;
};

}  // namespace Lumora::Corla
