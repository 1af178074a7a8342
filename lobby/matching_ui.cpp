#include "lobby/matching_ui.h"

#include "net/network_manager.h"

COMPONENT(MatchingUI, Component) { CALLS(OnClickCancel) }

void MatchingUI::ShowMatchingUI(bool bShow) { object().SetActive(bShow); }
void MatchingUI::OnClickCancel() { NetworkVeltrane::NetworkManager::Instance().SendBattleMatchingExit(); }
void MatchingUI::OnStart() { ShowMatchingUI(true); }
void MatchingUI::OnFrame() {}
