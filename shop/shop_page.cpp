#include "shop/shop_page.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "lobby/panel_holder.h"
#include "progression/season_pass_buy_popup.h"
#include "shop/card_pack_class_info_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_package_item.h"
#include "shop/shop_product_group_item.h"
#include "tables/text_tables.h"
#include "ui/scrolling.h"
#include "ui/ui_button_sound.h"
#include "ui/ui_manager.h"

COMPONENT(ShopPackageGroup, Component) { FIELDS(PackageName) }
COMPONENT(ShopSeasonPassItem, Component) { CALLS(OnClick) }
COMPONENT(ShopPage, Component) {
  FIELDS(swipe, Contents, scrollRect, waitingTransform, CardpackInfoBtn)
  CALLS(OnClickCardPackInfo)
}

static constexpr int InitialChangeButtons = 3;

void ShopSeasonPassItem::OnClick() { SeasonPassBuyPopup::ShowSeasonPassBuyPopup(); }

void ShopPage::OnStart() {
  SetShopDataList();
  ShopManager::Instance().shopPage = this;
  for (int i = 0; i < InitialChangeButtons; ++i) CreateChangeButton();
}

void ShopPage::OnDestroyed() {
  if (ShopManager::IsInstancing()) ShopManager::Instance().shopPage = nullptr;
}

void ShopPage::OnFrame() {
  if (!ShopManager::Instance().ShopNewRedDot || !UI().IsCurrentShowShopPage()) return;
  ShopManager::Instance().ShopNewRedDot = false;
  RefreshDot(RedDotContentsType::ShopPage);
}

// ---- pools of packages and buttons ----

void ShopPage::ReturnToPool(SceneObject& part) {
  part.SetActive(false);
  part.SetParent(*waitingTransform);
}

void ShopPage::Refresh() {
  for (const auto& [_, pool] : packageTypePoolDic)
    for (const Ref<ShopPackageItem>& package : pool) {
      package->PackageType = ShopPackageType::None;
      ReturnToPool(package->object());
    }
  for (const Ref<Button>& button : ChangeButtonList) ReturnToPool(button->object());
  CardpackInfoBtn->SetParent(*waitingTransform);
  btnIndex = 0;
}

Ref<Button> ShopPage::CreateChangeButton() {
  const Ref<Button> button = PrefabConstData::Make("ChangeButton", *waitingTransform)->Get<Button>();
  button->SetObjectActive(false);
  ChangeButtonList.push_back(button);
  return button;
}

Ref<Button> ShopPage::GetChangeBtn() {
  const auto next = static_cast<size_t>(btnIndex++);
  return next < ChangeButtonList.size() ? ChangeButtonList[next] : CreateChangeButton();
}

// Returns an unused package of this template, or creates one. Returns null if there is no such template.
Ref<ShopPackageItem> ShopPage::FindOrCreatePackage(const std::string& template_path) {
  auto& pool = packageTypePoolDic[template_path];
  for (const Ref<ShopPackageItem>& package : pool)
    if (package->PackageType == ShopPackageType::None) return package;
  const Ref<SceneObject> package_object = ResourceManager::Instance().InstantiateAsChild(template_path, *Contents);
  return package_object ? pool.emplace_back(package_object->Get<ShopPackageItem>()) : nullptr;
}

// ---- packages, the season pass and products ----

static void ShowBelow(SceneObject& part, const SceneObject& upper_part) {
  part.SetParent(*upper_part.parent());
  part.SetSiblingIndex(upper_part.SiblingIndex() + 1);
  part.SetActive(true);
}

void ShopPage::SetShopDataList() {
  for (const auto type : {ShopPackageType::ALLPackage, ShopPackageType::ClassPackage, ShopPackageType::LevelUpPackage,
           ShopPackageType::CardPackage}) {
    Ref<ShopPackageGroup>& group = shopPackageDic[type];
    if (group) continue;
    group = PrefabConstData::Make("PackageItemList", *Contents)->Get<ShopPackageGroup>();
    const auto row = TBL::PACKAGESHOPDATA_TABLE::FindById(static_cast<int>(type));
    group->PackageName->text = row ? TBL::Text(row->PackageShopText) : "";
  }
}

void ShopPage::SetSeasonPass() {
  const auto row = TBL::SEASONPASSSHOPDATA_TABLE::FindById(ShopManager::Instance().seasonPassData->SeasonID);
  if (!seasonPassItem) {
    if (row) seasonPassItem = ResourceManager::Instance().InstantiateAsChild(row->PrefabPath, *Contents);
    if (!seasonPassItem) return;  // between two seasons, there is no season pass
  }
  seasonPassItem->SetActive(row && !User().m_bSeasonPass);
  seasonPassItem->SetSiblingIndex(0);
}

void ShopPage::SetShopPackage() {
  SetShopDataList();
  for (const auto& [type, group] : shopPackageDic) {
    const auto& packages = ShopManager::Instance().packageDick[type];
    group->SetObjectActive(!packages.empty());
    for (const ShopPackageItemInfoData& info : packages)
      if (info.packageData) AddPackage(*group, info);
  }
}

void ShopPage::AddPackage(ShopPackageGroup& group, const ShopPackageItemInfoData& info) {
  const Ref<ShopPackageItem> package = FindOrCreatePackage(info.packageData->PrefabPath);
  if (!package) return;
  package->SetObjectActive(true);
  package->SetPackage(info);
  package->object().SetParent(group.object());
  package->SoldOut->SetActive(!info.PossibleBuy);
  const bool can_be_exchanged = info.packageType == ShopPackageType::ClassPackage && info.RotationMaxCount > 0;
  if (!can_be_exchanged) return;
  package->ResetButton = GetChangeBtn();
  ReplaceClickAction(*package->ResetButton, {package, [package] { package->OnClickRotation(); }});
  ShowBelow(package->ResetButton->object(), package->object());
}

void ShopPage::SetBonusShop() {
  if (!BonusShopItem) BonusShopItem = PrefabConstData::Make("ItemList", *Contents)->Get<ShopProductGroupItem>();
  BonusShopItem->SetObjectActive(true);
  BonusShopItem->restButton = GetChangeBtn();
  ShowBelow(BonusShopItem->restButton->object(), BonusShopItem->object());
  BonusShopItem->SetBonusGroup();
}

void ShopPage::SetShopGroup(ShopProductGrop type, const List<Shared<const TBL::SHOPDATA>>& list) {
  Ref<ShopProductGroupItem>& group = shopDic[type];
  if (!group) group = PrefabConstData::Make("ItemList", *Contents)->Get<ShopProductGroupItem>();
  group->SetObjectActive(!list.empty());
  if (!list.empty()) group->SetProductGroup(type, list);
  if (type == ShopProductGrop::Cardpack) ShowBelow(*CardpackInfoBtn, group->object());
}

void ShopPage::SetSelectUI(Ref<SceneObject> target) {
  scrollRect->StopMoving();
  scrollRect->SetVerticalPosition(CenteredScrollPosition(*scrollRect, *target));
}

void ShopPage::OnClickCardPackInfo() { CardPackClassInfoPopup::ShowCardPackClassInfoPopup(); }
