#pragma once
#include <map>

#include "core/singleton.h"
#include "core/system_language.h"

namespace TBL {
struct GAMECONSTANTDATA;
}

// The application itself, from the first scene to the end of the run.
class VeltraneApp : public Singleton<VeltraneApp> {
 public:
  // ---- start, versions and addresses ----
  Shared<class PatchManager> patchManager;     // none before the first scene
  Shared<class AddressConfig> mAddressConfig;  // none when the build has no readable one
  int client_version_major = -1, client_version_minor = -1;
  std::string veltrane_service_config_url = "http://127.0.0.1:8080/veltrane/Patchs";  // of the patch server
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
  static const std::string& GetRuntimePlatformName_ToLower();  // the platform's folder on the patch server

  // ---- restart ----
  void RebootApp(const std::string& = "");
  void RebootApp_Impl();
  void ResetManager();
  // Tells, once, that a part of the content is of no use. The restart fetches what is missing.
  void RestartForContent(const std::string& faulty);

  // ---- data tables ----
  static const std::string_view TABLE_ENCRYPT_KEY, KEY;  // of this build and the content packed for it

  static std::string Decrypt128(std::string_view json);
  static std::string LoadTable(const std::string& Name);  // throws when it is missing or can't be read
  // Fills all tables. Gives the name of the one that could not be read, with which it stopped: the game can't go on
  // with half its tables. Empty when all is well.
  [[nodiscard]] std::string TableLoad();
  void LoadTexts();  // those alone; before the content has come they are as old as the program
  void InitializeGameConstantData();
  int GetGameConstantDataIntValue(std::string_view strKey) const;
  float GetGameConstantDataFloatValue(std::string_view strKey) const;

  std::map<std::string, Shared<const TBL::GAMECONSTANTDATA>, std::less<>> DicGameConstantDataInfo;

  // ---- language ----
  void InitializeLanguageInfo();
  void SetUseLanguageType(SystemLanguage NewLanguageType);
  std::string GetStringTableFileName() const;

  SystemLanguage UseLanguageType = SystemLanguage::Korean;

 private:
  bool restarts_for_content_ = false;
};
