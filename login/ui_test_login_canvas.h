#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "net/network_config.h"

namespace UITest {

// A screen for developers, who choose a server and sign in by entering an account id.
class UITest_LoginCanvas : public Component {
 public:
  Ref<TextInput> InputText;
  Ref<Dropdown> ServerListDropDown;
  ServerIPListData serverIPList;
  std::string serverIP;  // numeric address, followed by ":port" unless the port is 10000
  std::string UserID;

  void ConnectToServer();
  void Login();
  void RecConnect_ToLoginServer();
  void ServerDropDownList();
  std::string FindServerListPrefix(const std::string& ip) const;
  void DropdownValueChanged(int index);
  void LoadUserData();

  void OnCreated() override;
};

}  // namespace UITest
