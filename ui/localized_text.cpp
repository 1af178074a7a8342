#include "ui/localized_text.h"

#include "app/app_init.h"
#include "core/resource_manager.h"
#include "tables/text_tables.h"

COMPONENT(UIText, Label) { FIELDS(TableID) }
COMPONENT(StringLocalization, Component) { FIELDS(TableID) }
COMPONENT(TextChanger, Component) { FIELDS(ID) }

using Texts = TBL::STRINGTABLEDATA_TABLE;

static void Localize(const Ref<Label>& label, const std::string& key) {
  if (const auto row = Texts::FindById(key); row && label) label->text = row->Description;
}

void UIText::OnShown() {
  Label::OnShown();
  Localize(this, TableID);
}

void StringLocalization::OnShown() { Localize(text, TableID); }

void TextChanger::OnCreated() { AppInit::Create_Instance_ForEditor(); }

void TextChanger::OnShown() {
  const engine::AssetRef table = ResourceManager::Instance().LoadAsset("STRINGTABLEDATA", engine::AssetKind::Text);
  if (!table) return;
  Texts::Clear();
  Texts::LoadFromJson(table->bytes);
  Localize(object().Get<Label>(), ID);
}
