#pragma once

#include "host/base/config/ini_document.h"

namespace Lumora::Corla {

/// The app's configuration, "corla.cfg" in the app package. It is read when it is first used. Its content is written to
/// the log, so put no secrets into it. A missing or wrong file counts as empty.
///
///     Text code = CorlaCfg::App().GetString("project_code");     // absent when there is no such key
///     if (CorlaCfg::App().GetInt("halv_dll_load_mode") == 1) ...
class CorlaCfg {
 public:
  static constexpr const char* BUILD_EXPORT_PATH = "corla.cfg";

  /// One section of the configuration. It keeps its values when the configuration is read again.
  class ConfClass {
   public:
    ConfClass(std::shared_ptr<IniDocument> ini, Engine::Text sectionName)
        : _ini(std::move(ini)), _sectionName(std::move(sectionName)) {}

    bool Has(const Engine::Text& key) const { return GetString(key) != nullptr; }
    Engine::Text operator[](const Engine::Text& key) const { return GetString(key); }
    Engine::Text GetString(const Engine::Text& key) const;
    /// These give 0 or false when the key has no value. They throw `FormatException` when the value is of another kind.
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
