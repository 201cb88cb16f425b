// Buildings that bring something in, store it, or make statues of it.
#pragma once

#include "game/city/building/BuildingUnit.h"

namespace varn {

class TitaniumData;
class TramcarUnit;

// What came in rises from where it was collected: a layout with a timeline and "txt_res_count".
void popUp(engine::Node* pop, const std::string& text, const engine::Color3B& color);
engine::Color3B colorOfIncome(int32_t currency);

// Its bubble collects. After that it may be collected again in half a minute, and the bubble is back in a whole one.
class ResourceBuildingUnit : public BuildingUnit {
public:
    ENGINE_CREATE(ResourceBuildingUnit)
    void clearData() override;

    bool canCollect() const { return m_bCanCollect; }
    void onBtnCollectRes();
    // The server's answer: what came in, what went to the player's lord, and whether the stores left something behind.
    void showCollectResource(int64_t amount, int64_t offer, bool full);
    void setResVisible(bool visible);
    // Null while it is being placed.
    engine::Node* getResNode() const { return m_resNode; }

    // While the bubble shows, a tap collects and selects nothing.
    void enableDrag() override;
    void setUIVisible(bool visible) override;
    using BuildingUnit::showCountDown;
    void showCountDown(int64_t leftMs, int32_t type, int32_t status) override;

protected:
    bool initKind() override;

private:
    void startCollectTimer();
    void showCollectButton(float dt);
    void showFull();

    engine::WeakPtr<engine::Node> m_resNode, m_popNode;
    int32_t m_resType = 0;
    float m_collectTimer = 0;
    bool m_bCanCollect = true;
    bool m_bFull = false;
};

// One whose tramcar fetches ore from beyond the base.
class MineUnit : public ResourceBuildingUnit {
public:
    MineUnit();
    ENGINE_CREATE(MineUnit)
    Vec2 getActorPos(int index, int32_t category) const override;
    TramcarUnit* getTramcar() const { return m_tramcar; }
    void setVisible(bool visible) override;
    void onRemoved() override;

protected:
    ~MineUnit() override;
    bool initKind() override;
    void onPlaced() override;

private:
    engine::RefPtr<TramcarUnit> m_tramcar;
};

class StorageUnit : public BuildingUnit {
public:
    ENGINE_CREATE(StorageUnit)
    // Its picture shows how full it is.
    void setStore(int64_t amount);

protected:
    bool initKind() override;
};

class TitaniumUnit : public BuildingUnit {
public:
    ENGINE_CREATE(TitaniumUnit)
    bool isProducing() const { return isCounting(CountdownType::StatueMaking); }
    int32_t getProduceLeftTime() const { return secondsLeftOf(CountdownType::StatueMaking); }
    using BuildingUnit::showCountDown;
    // Without a record or time it ends.
    void showCountDown(const TitaniumData* factory);
    bool updateUI() override;

protected:
    bool initKind() override;

private:
    void endProduction();

    bool m_bWasProducing = false;
};

} // namespace varn
