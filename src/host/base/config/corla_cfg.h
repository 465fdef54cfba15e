#pragma once

#include "host/base/config/ini_document.h"

namespace Lumora::Corla {

/// The app's configuration, "corla.cfg" in the app package. It is read at its first use, and written to the log, so it
/// is no place for secrets. A file that is missing or wrong counts as empty.
///
///     Text code = CorlaCfg::App().GetString("project_code");     // absent when there is no such key
///     if (CorlaCfg::App().GetInt("halv_dll_load_mode") == 1) ...
class CorlaCfg {
 public:
  static constexpr const char* BUILD_EXPORT_PATH = "corla.cfg";

  /// One section. It keeps the values of its time when the configuration is read again.
  class ConfClass {
   public:
    ConfClass(std::shared_ptr<IniDocument> ini, Engine::Text sectionName)
        : _ini(std::move(ini)), _sectionName(std::move(sectionName)) {}

    bool Has(const Engine::Text& key) const { return GetString(key) != nullptr; }
    Engine::Text operator[](const Engine::Text& key) const { return GetString(key); }
    Engine::Text GetString(const Engine::Text& key) const;
    /// 0 or false without a value; a `FormatException` for one of another kind.
    int32_t GetInt(const Engine::Text& key) const;
    float GetFloat(const Engine::Text& key) const;
    bool GetBool(const Engine::Text& key) const;

    IniDocument::Section& Raw() const { return _ini->sections[_sectionName]; }  ///< Added when it is missing.

   private:
    std::shared_ptr<IniDocument> _ini;
    Engine::Text _sectionName;
  };

  class AppClass : public ConfClass {
   public:
    static constexpr const char* SECTION_NAME = "app";
    explicit AppClass(std::shared_ptr<IniDocument> ini) : ConfClass(std::move(ini), SECTION_NAME) {}
  };

  static AppClass App() { return AppClass(RawFile()); }
  static std::shared_ptr<IniDocument> RawFile();
  static void Reload();
};

}  // namespace Lumora::Corla
