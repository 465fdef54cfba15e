#pragma once

#include "host/hotcode/domains/shells.h"

namespace Brannock {

/// Finds members of hot classes by their exact names, public or not, in the class itself and then in its bases. All
/// functions give null when there is no such member. The type table keeps the members, so a search only compares names.
class ILReflectCache {
  REFLECT()
 public:
  HIDDEN static const Engine::FieldInfo* GetField(const ITypeShellPtr& type, std::string_view fieldName,
                                                  bool isStatic = false);
  HIDDEN static const Engine::PropertyInfo* GetProperty(const ITypeShellPtr& type, std::string_view propName,
                                                        bool isStatic = false);
  /// Finds static and other methods. When several have this name and number of parameters, the first one counts.
  HIDDEN static const Engine::MethodInfo* GetMethod(const ITypeShellPtr& type, std::string_view methodName,
                                                    size_t paramCount);
  /// Calls a method on `obj`, or a static one when `obj` is none. A missing method is logged and gives none.
  static Engine::Value Invoke(const ITypeShellPtr& type, const IObjectShellPtr& obj, const Engine::Text& methodName,
                              const Arguments& args = {});
};

}  // namespace Brannock
