#include "battle/obj_list_pool.h"
#include "tests/support.h"

static engine::AssetRef TemplateAsset(std::string_view text = R"({"name": "Spark"})") {
  auto asset = std::make_shared<engine::Asset>();
  asset->path = "Effect/Spark";
  asset->bytes = text;
  return asset;
}

struct ObjectPool : testing::Test {
  tests::Scene scene;
  ObjListPool& pool = scene->Add<ObjListPool>();
  void SetUp() override { pool.InitList(TemplateAsset(), /*preload=*/true); }
};

TEST_F(ObjectPool, GrowsWhenAllObjectsAreInUseAndResetTakesThemBack) {
  EXPECT_TRUE(pool.ObjList[0]->object().active()) << "objects are active until the preload ends";
  pool.PreLoadEnd();
  const Ref<ManagedPrefab> first = pool.GetObj(0), second = pool.GetObj(0);
  EXPECT_NE(first, second);
  EXPECT_EQ(pool.ObjList.size(), 2u);
  second->object().SetParent(SceneObject::Root());
  pool.Reset();
  EXPECT_EQ(second->object().parent(), &*scene);
  EXPECT_EQ(pool.GetObj(0), first);
  EXPECT_EQ(pool.GetObj(0), second);
  EXPECT_EQ(pool.ObjList.size(), 2u);
}

TEST_F(ObjectPool, ReturnedObjectsAreReusedInTheOrderOfTheirReturn) {
  pool.PreLoadEnd();
  const Ref<ManagedPrefab> taken[] = {pool.GetObj(0), pool.GetObj(0), pool.GetObj(0)};
  taken[1]->object().scale = Vector3{3, 3, 3};
  taken[1]->ReturnObj();
  EXPECT_EQ(taken[1]->object().scale, (Vector3{1, 1, 1}));
  EXPECT_EQ(pool.GetObj(0), taken[1]);
  taken[2]->SetObjectActive(false);  // hiding an object does not return it to the pool
  taken[0]->ReturnObj();
  taken[2]->ReturnObj();
  EXPECT_EQ(pool.GetObj(0), taken[0]);
  EXPECT_EQ(pool.GetObj(0), taken[2]);
}

struct PreloadedObject : ManagedPrefab {
  Ref<ObjListPool> pool_at_preload;
  void PreLoad() override { pool_at_preload = ListPool; }
};
COMPONENT(PreloadedObject, ManagedPrefab) {}

TEST(ObjectPools, AnObjectKnowsItsPoolDuringThePreload) {
  const tests::Scene scene;
  auto& pool = scene->Add<ObjListPool>();
  pool.InitList(TemplateAsset(R"({"name": "Spark", "components": {"PreloadedObject": {}}})"), true);
  EXPECT_EQ(pool.ObjList[0].As<PreloadedObject>()->pool_at_preload, &pool);
}

TEST_F(ObjectPool, DestroyedObjectsAreReplaced) {
  pool.PreLoadEnd();
  const Ref<ManagedPrefab> first = pool.GetObj(0), second = pool.GetObj(0);
  first->object().Destroy();
  pool.Reset();
  EXPECT_FALSE(second->object().active());
  EXPECT_EQ(pool.GetObj(0), second);
  EXPECT_TRUE(pool.GetObj(0));
}

TEST_F(ObjectPool, AnObjectCanBeReturnedAfterItsPoolWasDestroyed) {
  const Ref<ManagedPrefab> taken = pool.GetObj(0);
  taken->object().SetParent(SceneObject::Root());
  scene->Destroy();
  taken->ReturnObj();
  EXPECT_TRUE(taken->object().active());
  taken->object().Destroy();
}
