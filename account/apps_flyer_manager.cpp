#include "account/apps_flyer_manager.h"

#include "core/device_config_manager.h"
#include "core/service_config.h"
#include "engine/format.h"
#include "engine/services.h"

COMPONENT(AppsFlyerManager, Component) {}

struct AttributionConfig {
  std::string DeveloperKey, Application, InstallLink;
};
RECORD(AttributionConfig, DeveloperKey, Application, InstallLink)

static engine::Attribution& Service() { return engine::Services::Attribution(); }

void AppsFlyerManager::Initialize() {
  DeepLinkGotoActionType = AFDeepLinkActionType::None;
  const auto config = ServiceConfig<AttributionConfig>("attribution_config");
  InstallLink = config.InstallLink;
  Service().Initialize(config.DeveloperKey, config.Application,
      {.conversion = {this, [this](auto data) { onConversionDataSuccess(data); }},
          .conversion_failed = {this, [this](auto error) { onConversionDataFail(error); }},
          .app_opened = {this, [this](auto data) { onAppOpenAttribution(data); }},
          .app_open_failed = {this, [this](auto error) { onAppOpenAttributionFailure(error); }}});
  Service().Start();
  Service().Log("AppsFlyer SDK Initialize", engine::Format("[{0},{1}]", Service().Version(), Service().DeviceId()));
  InitializeComplete = true;
}

void AppsFlyerManager::SendAFEvent(const std::string& event_name, const StringMap<std::string>& event_values) {
  if (event_name.empty() || !InitializeComplete) return;
  Service().Send(event_name, event_values);
  Service().Log("Send AppsFlyer Event", event_name);
}

void AppsFlyerManager::SendAFEventOnce(
    const std::string& key, const std::string& event_name, const StringMap<std::string>& event_values) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  if (device.GetInt(key, 0) == 1) return;
  SendAFEvent(event_name, event_values);
  device.SetInt(key, 1);
}

void AppsFlyerManager::SetDeepLinkActionType(const std::string& deep_link_value) {
  if (deep_link_value == "goto_shop") DeepLinkGotoActionType = AFDeepLinkActionType::GotoShop;
}

void AppsFlyerManager::onConversionDataSuccess(const std::string& conversion_data) {
  Service().Log("onConversionDataSuccess", conversion_data);
  StringMap<std::string> data = Service().ParseData(conversion_data);
  const std::string* first_launch = data.Find("is_first_launch");
  const std::string* link = data.Find("deep_link_value");
  if (first_launch && *first_launch == "true" && link) SetDeepLinkActionType(*link);
}

void AppsFlyerManager::onAppOpenAttribution(const std::string& attribution_data) {
  Service().Log("onAppOpenAttribution", attribution_data);
  StringMap<std::string> data = Service().ParseData(attribution_data);
  if (const std::string* link = data.Find("deep_link_value")) SetDeepLinkActionType(*link);
}

void AppsFlyerManager::onConversionDataFail(const std::string& error) { Service().Log("onConversionDataFail", error); }
void AppsFlyerManager::onAppOpenAttributionFailure(const std::string& error) {
  Service().Log("onAppOpenAttributionFailure", error);
}

void AppsFlyerManager::OnDestroyed() {
  if (std::exchange(InitializeComplete, false)) Service().Stop();
  DeepLinkGotoActionType = AFDeepLinkActionType::None;
}

void AppsFlyerManager::OnQuit() {
  OnDestroyed();
  CSingletonMono::OnQuit();
}
