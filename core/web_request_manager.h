#pragma once
#include "engine/engine.h"

// The result of a request, whether it has failed or succeeded.
struct WEB_REQUEST_ERROR {
  int responseCode = 0;  // HTTP status; 0 if no complete response arrived, or if the downloaded file could not be saved
  std::string message;
  bool success = false;
  bool write_failed = false;  // whether the downloaded file could not be written to the disk

  WEB_REQUEST_ERROR(int code, std::string text)
      : responseCode(code), message(std::move(text)), success(code >= 200 && code < 300) {}
};

// A base for classes that hold the answer to a request. No class derives from it at present.
class WebAckBase {
 public:
  int error_code = -1;

 protected:
  WebAckBase() = default;
};

// Sends HTTP requests. Each request calls its callback once, when it has succeeded or failed. A restart of the game
// cancels all unfinished requests, and their callbacks are never called.
class WebRequestManager {
 public:
  using OnGetMethod_Result = Action<WEB_REQUEST_ERROR, std::string>;
  using OnDownload_AssetBundle_Result = Action<WEB_REQUEST_ERROR>;
  static constexpr int TIMEOUT_SECOND_GETAPI_OR_POSTAPI = 60;
  static constexpr int DOWNLOAD_IDLE_TIMEOUT = 20;  // a download fails after this many seconds without new data

  // The callback gets the body of the response, or an empty text after an error.
  static void SendGet(const std::string& url, OnGetMethod_Result callback);
  // Downloads `url` and saves it at the path `file`. Fails if the data has another CRC than `crc`. If `crc` is 0, the
  // CRC is not checked.
  static void Download_AssetBundle(const std::string& url, std::uint32_t crc, const std::string& file,
      Action<float> progress, OnDownload_AssetBundle_Result callback);

 private:
  static Routine SendGet_Impl(std::string url, OnGetMethod_Result callback);
  static Routine Download_AssetBundle_Impl(std::string url, std::uint32_t crc, std::string file, Action<float> progress,
      OnDownload_AssetBundle_Result callback);
};
