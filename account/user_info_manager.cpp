#include "account/user_info_manager.h"

#include "account/account_requests.h"
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_pack_info.h"
#include "app/veltrane_app.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"
#include "tables/progress_tables.h"

COMPONENT(UserInfoManager, Component) {}

void UserInfoManager::ResetForInitAndClear() {
  UserName.clear();
  m_iGold = m_iJewel = m_iChargedJewel = m_iRoyalPass = m_iQuestPoint = m_iHonorPoint = m_iTrophy = 0;
  m_iEXP = m_iMasteryPoint = 0;
  m_bSeasonPass = false;
  m_curSeasonPassTier = m_curSeasonPassGoldPoint = m_curSeasonPassReceiveGold = 0;
  userWin = userLose = 0;
  m_iClass = 0;
  PrevSeasonClass = 1;
  UserDeckCard.clear();
  PrevUpdateClass = 0;
  PrevUpdateClassGaugeAmount = 0;
  NeedShowClassLevelup = HasUnseenClass = false;
  DicUserTicketItemList.clear();
  ClearSeasonPassRewardInfo();
  ClearClassProgressReceivedRewardInfo();
  UserPostInfoList.clear();
  ResetUserQuestInfo();
  DicUserAttendanceCheckInfo.clear();
  NeedAttendanceCheckReward = false;
  AttendanceCheckLastOrder = 0;
  CurrentTotalCooperationClearedRound = CooperationClearedRoundChangeValue = 0;
  CurrentGameNewsShowState = GameNewsShowState::None;
  ClearGameNewsInfo();
  GameNewsReadHistory.clear();
  GameNewsReadHistoryVer = -1;
}

void UserInfoManager::Init() {
  ResetForInitAndClear();
  AccountUID = 0;
  UserDeckNameList.clear();
  UserMasteryDeckInfoList.clear();
  CardPackDirectCashOpenTime = VeltraneApp::Instance().GetGameConstantDataIntValue("CardPack_Open_CashTime");
  CardPackOpenCashAmount = VeltraneApp::Instance().GetGameConstantDataIntValue("CardPack_Open_CashAmount");
  CurrentCooperationThemeID = CurrentCooperationClearedRound = 0;
  CooperationRoundRewardList.clear();
  InitializeClientGameOption();
}

void UserInfoManager::Clear() {
  ResetForInitAndClear();
  CardDataDic.clear();
  EmoticonDataDic.clear();
  AvatarInfoDic.clear();
  UsedEmoticonList.clear();
  BattleMatchCardList.clear();
  CardPackInfoList.clear();
  CurDeckCardIndex = PreferCardID = CardPackOpenByADCount = 0;
  m_level = 0;
  UserGameOptionInfo.Initialize();
}

void UserInfoManager::SetUserData(
    const std::string& name, int uaid, int win, int lose, const List<List<int>>& deck_list) {
  UserName = name;
  AccountUID = uaid;
  userWin = win;
  userLose = lose;
  SetUserDeckInfo(deck_list);
}

void UserInfoManager::SetTutorialStep(TutorialID id) {
  if (id == TutorialID::EndTutorial && !CheckTutorial(TutorialID::SkipTutorial) && !CheckTutorial(id)) {
    AnalyticsEventManager::Instance().SendAE_TutorialComplete();
    AppsFlyerManager::Instance().SendAFEvent("af_tutorial_completion", {{"af_success", ""}});
  }
  tutorialStep |= static_cast<int>(id);
  NetworkVeltrane::SendUserTutorialUpdate(tutorialStep);
}

int UserInfoManager::GetClass(int trophy) { return TBL::ClassOfTrophies(trophy); }
float UserInfoManager::GetClassGaugeAmount() const { return TBL::ClassGauge(m_iClass, m_iTrophy); }

int UserInfoManager::GetValidCardPackCount() const {
  return static_cast<int>(std::ranges::count_if(CardPackInfoList, [](const auto& slot) { return slot->Id > 0; }));
}

int UserInfoManager::GetCardPackOpenByADMaxCount() {
  return VeltraneApp::Instance().GetGameConstantDataIntValue("CardPackOpenADCount");
}

int UserInfoManager::GetCardPackOpenByADRemainCount() const {
  return std::max(0, ClampedDifference(GetCardPackOpenByADMaxCount(), CardPackOpenByADCount));
}

int UserInfoManager::TotalJewel() const { return ClampedSum(m_iJewel, m_iChargedJewel); }
std::string UserInfoManager::Gold_txt() const { return StringUtil::Goods(m_iGold); }
std::string UserInfoManager::Jewel_Text() const { return StringUtil::Goods(m_iJewel); }
std::string UserInfoManager::ChargedJewel_Text() const { return StringUtil::Goods(m_iChargedJewel); }
std::string UserInfoManager::TotalJewel_Text() const { return StringUtil::Goods(TotalJewel()); }
