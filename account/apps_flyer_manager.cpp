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

void AppsFlyerManager::SendAFEvent(const std::string& EventName, const StringMap<std::string>& EventValues) {
  if (EventName.empty() || !InitializeComplete) return;
  Service().Send(EventName, EventValues);
  Service().Log("Send AppsFlyer Event", EventName);
}

void AppsFlyerManager::SendAFEventOnce(
    const std::string& key, const std::string& EventName, const StringMap<std::string>& EventValues) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  if (device.GetInt(key, 0) == 1) return;
  SendAFEvent(EventName, EventValues);
  device.SetInt(key, 1);
}

void AppsFlyerManager::SetDeepLinkActionType(const std::string& DeepLinkValue) {
  if (DeepLinkValue == "goto_shop") DeepLinkGotoActionType = AFDeepLinkActionType::GotoShop;
}

void AppsFlyerManager::onConversionDataSuccess(const std::string& conversionData) {
  Service().Log("onConversionDataSuccess", conversionData);
  StringMap<std::string> data = Service().ParseData(conversionData);
  const std::string* first_launch = data.Find("is_first_launch");
  const std::string* link = data.Find("deep_link_value");
  if (first_launch && *first_launch == "true" && link) SetDeepLinkActionType(*link);
}

void AppsFlyerManager::onAppOpenAttribution(const std::string& attributionData) {
  Service().Log("onAppOpenAttribution", attributionData);
  StringMap<std::string> data = Service().ParseData(attributionData);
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
