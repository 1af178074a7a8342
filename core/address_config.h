#pragma once
#include <memory>
#include <string>

// The settings of this build. They are stored in a JSON file that is built into the program.
class AddressConfig {
 public:
  static constexpr const char* CONFIG_DIR_NAME = "ServiceConfig";
  static constexpr const char* BUILTIN_ASSET_PATH = "ServiceConfig/address_config.json";

  // Despite its name, this is not the address of the patches. It is the address of the version file, which lists the
  // allowed versions and the servers.
  std::string veltrane_patch_url;
  std::string veltrane_service_name;
  // The following five numbers are only parts of version texts, such as that of Display_ClientVersion.
  int client_version_major = -1;
  int client_version_minor = -1;
  int server_packet = 0;  // only used by VeltraneApp::Display_ClientVersion
  int app_build_number = 0;
  int build_number = 0;

  int version_code = 0;  // the version file lists this build's servers under this number

  // If not empty, used instead of the stored `veltrane_patch_url`. Set by the option --servers and by tests.
  static inline std::string version_file_url_override;

  static std::shared_ptr<AddressConfig> Read_From_BuiltinPath();  // null if the file is missing or unreadable

  const std::string& VeltranePatchURL() const { return veltrane_patch_url; }
  const std::string& VeltraneServiceName() const { return veltrane_service_name; }
  int VersionCode() const { return version_code; }
  int BuildNumber() const { return build_number; }
  int ServerPacketNum() const { return server_packet; }
  std::string Help_url() const { return ""; }
  std::string ClientVersion_1_2_3_4() const;  // despite its name, three numbers, such as "1.0.0"
  std::string ClientVersion_Patch() const;    // two numbers, such as "1.0"
  // Returns the version that players see:
  // "<client_version_major>.<client_version_minor>.<build_number>.<version_code>-<app_build_number>-<patch_name>"
  std::string Display_ClientVersion(const std::string& patch_name) const;

  void SetVersion(int major, int minor) {
    client_version_major = major;
    client_version_minor = minor;
  }
  void SetServiceName(const std::string& service_name) { veltrane_service_name = service_name; }
  void SetPatchURL(const std::string& url) { veltrane_patch_url = url; }
  void SetAPPBuildNumber(int number) { app_build_number = number; }
  void SetBuildNumber(int number) { build_number = number; }
  void SetVersionCode(int code) { version_code = code; }
};

// Addresses for the builds of developers. Nothing uses them at present.
struct Address_Editor {
  static std::string Help_url() { return ""; }
  static std::string VeltraneServiceName() { return "dev"; }
  static std::string ConfigURL() { return "http://127.0.0.1:8080"; }
};
