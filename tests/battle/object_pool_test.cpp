#include "battle/obj_list_pool.h"
#include "tests/support.h"

static engine::AssetRef Plain(std::string_view text = R"({"name": "Spark"})") {
  auto asset = std::make_shared<engine::Asset>();
  asset->path = "Effect/Spark";
  asset->bytes = text;
  return asset;
}

struct ObjectPool : testing::Test {
  tests::Scene scene;
  ObjListPool& pool = scene->Add<ObjListPool>();
  void SetUp() override { pool.InitList(Plain(), true); }
};

TEST_F(ObjectPool, GrowsWhenAllAreInUseAndTakesEverythingBack) {
  EXPECT_TRUE(pool.ObjList[0]->object().active()) << "until the preload ends";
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

TEST_F(ObjectPool, WhatComesBackFirstGoesOutFirst) {
  pool.PreLoadEnd();
  const Ref<ManagedPrefab> taken[] = {pool.GetObj(0), pool.GetObj(0), pool.GetObj(0)};
  taken[1]->object().scale = Vector3{3, 3, 3};
  taken[1]->ReturnObj();
  EXPECT_EQ(taken[1]->object().scale, (Vector3{1, 1, 1}));
  EXPECT_EQ(pool.GetObj(0), taken[1]);
  taken[2]->SetObjectActive(false);  // hidden, but not returned
  taken[0]->ReturnObj();
  taken[2]->ReturnObj();
  EXPECT_EQ(pool.GetObj(0), taken[0]);
  EXPECT_EQ(pool.GetObj(0), taken[2]);
}

// Uses its pool while it is being created.
struct Asking : ManagedPrefab {
  Ref<ObjListPool> asked;
  void PreLoad() override { asked = ListPool; }
};
COMPONENT(Asking, ManagedPrefab) {}

TEST(ObjectPools, AnObjectKnowsItsPoolFromTheStart) {
  const tests::Scene scene;
  auto& pool = scene->Add<ObjListPool>();
  pool.InitList(Plain(R"({"name": "Spark", "components": {"Asking": {}}})"), true);
  EXPECT_EQ(pool.ObjList[0].As<Asking>()->asked, &pool);
}

TEST_F(ObjectPool, DoesWithoutWhatWasDestroyed) {
  pool.PreLoadEnd();
  const Ref<ManagedPrefab> first = pool.GetObj(0), second = pool.GetObj(0);
  first->object().Destroy();
  pool.Reset();
  EXPECT_FALSE(second->object().active());
  EXPECT_EQ(pool.GetObj(0), second);
  EXPECT_TRUE(pool.GetObj(0));
}

TEST_F(ObjectPool, AnObjectOutlivesItsPool) {
  const Ref<ManagedPrefab> taken = pool.GetObj(0);
  taken->object().SetParent(SceneObject::Root());
  scene->Destroy();
  taken->ReturnObj();
  EXPECT_TRUE(taken->object().active());
  taken->object().Destroy();
}
