#include "core/web_request_manager.h"

#include "core/system_def.h"
#include "engine/http.h"

static void Start(Routine routine) {
  if (const Ref<Component> host = SystemDef::monoCoroutineExcute) host->StartRoutine(std::move(routine));
}

void WebRequestManager::SendGet(const std::string& url, OnGetMethod_Result callback) {
  Start(SendGet_Impl(url, std::move(callback)));
}

void WebRequestManager::Download_AssetBundle(const std::string& url, std::uint32_t crc, const std::string& file,
    Action<float> progress, OnDownload_AssetBundle_Result callback) {
  Start(Download_AssetBundle_Impl(url, crc, file, std::move(progress), std::move(callback)));
}

Routine WebRequestManager::SendGet_Impl(std::string url, OnGetMethod_Result callback) {
  const engine::HttpRequest request(url, {.timeout = TIMEOUT_SECOND_GETAPI_OR_POSTAPI});
  while (!request.done()) co_await NextFrame{};
  callback({request.status(), request.error()}, request.succeeded() ? request.body() : "");
}

Routine WebRequestManager::Download_AssetBundle_Impl(std::string url, std::uint32_t crc, std::string file,
    Action<float> progress, OnDownload_AssetBundle_Result callback) {
  const engine::HttpRequest request(url, {.timeout = DOWNLOAD_IDLE_TIMEOUT, .file = file, .crc = crc});
  while (!request.done()) {
    progress(request.progress());
    co_await NextFrame{};
  }
  progress(1);
  WEB_REQUEST_ERROR result(request.status(), request.error());
  result.write_failed = request.write_failed();
  callback(result);
}
