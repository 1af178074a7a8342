#pragma once
#include <map>

#include "core/singleton.h"
#include "core/system_language.h"

namespace TBL {
struct GAMECONSTANTDATA;
}

// Everything that concerns the application as a whole: versions, addresses, restart, data tables and language.
class VeltraneApp : public Singleton<VeltraneApp> {
 public:
  // ---- start, versions and addresses ----
  Shared<class PatchManager> patchManager;     // null before Init_VeltraneApp
  Shared<class AddressConfig> mAddressConfig;  // null if the build's address file is missing or unreadable
  int client_version_major = -1, client_version_minor = -1;
  // The patch server's address. This default is only used until the login has downloaded the real address.
  std::string veltrane_service_config_url = "http://127.0.0.1:8080/veltrane/Patchs";
  std::string veltrane_service_check_url = veltrane_service_config_url + "/PatchURL.json";
  int build_number = 1;

  void Init_VeltraneApp(Component& host);
  Shared<AddressConfig> Read_AddressConfig() const;
  static const Shared<AddressConfig>& addressConfig() { return Instance().mAddressConfig; }
  static const Shared<class PatchManager>& PatchManager() { return Instance().patchManager; }
  void Init_GameSystem();
  const std::string& GetCheckURL() const { return veltrane_service_check_url; }
  const std::string& Patch_server_uri() const { return veltrane_service_config_url; }
  const std::string& Set_Patch_Server_URL(const std::string& url);
  std::string GetServiceName() const;
  int Build_Number() const { return build_number; }
  int Set_Build_Number(const std::string& number);
  std::string Display_ClientVersion(const std::string& patch_name) const;
  void SetFrameRate(int rate);
  static const std::string& GetRuntimePlatformName_ToLower();  // such as "android"

  // ---- restart ----
  void RebootApp(const std::string& = "");
  void RebootApp_Impl();  // only called by RebootApp
  void ResetManager();
  // Tells the player in a popup that a part of the content is damaged. When the player closes the popup, the game
  // restarts, and downloads the damaged files again.
  void RestartAfterDamagedContent(const std::string& damaged_part);

  // ---- data tables ----
  static const std::string_view TABLE_ENCRYPT_KEY;  // the key for the tables of this build
  static const std::string_view KEY;                // first 16 bytes of TABLE_ENCRYPT_KEY; the cipher uses no more

  static std::string Decrypt128(std::string_view encrypted_text);
  static std::string LoadTable(const std::string& name);  // returns the table's JSON; throws if it can't be loaded
  // Loads all tables. If one can't be loaded, stops and returns its name. Otherwise, returns an empty text.
  [[nodiscard]] std::string TableLoad();
  // Loads the tables with texts and sounds that are built into the program. The title screen needs them, since it opens
  // before the downloaded tables can be read.
  void LoadTitleScreenTables();
  void InitializeGameConstantData();
  int GetGameConstantDataIntValue(std::string_view name) const;
  float GetGameConstantDataFloatValue(std::string_view name) const;

  std::map<std::string, Shared<const TBL::GAMECONSTANTDATA>, std::less<>> DicGameConstantDataInfo;

  // ---- language ----
  void InitializeLanguageInfo();
  void SetUseLanguageType(SystemLanguage language);
  std::string GetStringTableFileName() const;

  SystemLanguage UseLanguageType = SystemLanguage::Korean;

 private:
  bool is_restarting_for_content_ = false;
};
