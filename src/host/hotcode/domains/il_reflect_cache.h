#pragma once

#include "host/hotcode/domains/shells.h"

namespace Brannock {

/// Members of hot classes by their exact names, whatever their visibility: those of the nearest class that has one. The
/// type table remembers them, so a look-up costs a walk over names. Null when there is none.
class ILReflectCache {
  REFLECT()
 public:
  HIDDEN static const Engine::FieldInfo* GetField(const ITypeShellPtr& type, std::string_view fieldName,
                                                  bool isStatic = false);
  HIDDEN static const Engine::PropertyInfo* GetProperty(const ITypeShellPtr& type, std::string_view propName,
                                                        bool isStatic = false);
  /// Static or not. Of several with so many parameters, the first.
  HIDDEN static const Engine::MethodInfo* GetMethod(const ITypeShellPtr& type, std::string_view methodName,
                                                    size_t paramCount);
  /// Statically when `obj` is none. When there is no such method, that is logged, and the result is none.
  static Engine::Value Invoke(const ITypeShellPtr& type, const IObjectShellPtr& obj, const Engine::Text& methodName,
                              const Arguments& args = {});
};

}  // namespace Brannock
