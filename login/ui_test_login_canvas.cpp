#include "login/ui_test_login_canvas.h"

#include <algorithm>

#include "engine/device.h"
#include "login/loading_packets.h"
#include "login/login_packets.h"
#include "net/network_manager.h"
#include "ui/ui_manager.h"

COMPONENT(UITest::UITest_LoginCanvas, Component) {
  FIELDS(InputText, ServerListDropDown)
  CALLS(ConnectToServer, DropdownValueChanged)
}

namespace UITest {

void UITest_LoginCanvas::OnCreated() {
  serverIPList = Network().Config.ServerIPList;
  UI().LoadingUI_Init();
  ServerDropDownList();
}

// Returns the label (`prefix`) of the first server with this address, or the address if there is no such server.
std::string UITest_LoginCanvas::FindServerListPrefix(const std::string& ip) const {
  const auto found = std::ranges::find(serverIPList.param, ip, &ServerIPListData::Param::IP);
  return found == serverIPList.param.end() ? ip : found->prefix;
}

void UITest_LoginCanvas::ServerDropDownList() {
  serverIP = serverIPList.param[0].IP;
  List<std::string> labels;
  // `prefix` is the server's label, or the address of another server that has the same label. FindServerListPrefix
  // returns the label in both cases.
  for (const auto& server : serverIPList.param)
    if (const std::string label = FindServerListPrefix(server.prefix); !std::ranges::count(labels, label))
      labels.push_back(label);
  ServerListDropDown->SetOptions(labels);
  ServerListDropDown->Changed.Add({this, [this](int index) { DropdownValueChanged(index); }});
}

void UITest_LoginCanvas::DropdownValueChanged(int index) {
  const std::string& label = ServerListDropDown->options[std::max(index, 0)];
  const auto found = std::ranges::find(serverIPList.param, label, &ServerIPListData::Param::prefix);
  if (found != serverIPList.param.end()) serverIP = found->IP;
}

void UITest_LoginCanvas::ConnectToServer() {
  if (InputText->text().empty()) InputText->Set(engine::Device::UniqueId());
  UserID = InputText->text();
  if (serverIP.empty()) serverIP = Network().Config.DefaultServerIP;
  Login();
}

void UITest_LoginCanvas::Login() {
  const auto [host, port] = ServerIPListData::SplitAddress(serverIP);
  Network().ReqConnect_ToLoginServer(host, port, {this, [this] { RecConnect_ToLoginServer(); }});
}

void UITest_LoginCanvas::RecConnect_ToLoginServer() { NetworkVeltrane::ReqLogin_ToLoginServer(UserID); }
void UITest_LoginCanvas::LoadUserData() { NetworkVeltrane::LoadUserData(); }

}  // namespace UITest
