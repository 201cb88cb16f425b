// What rows of ConfResCsb do to a battle actor, for triggers, hero skills and its own changes of form: layouts under
// or over its body, layouts in the screen's effect layers that follow it, and the fading and darkening of its body.
//
// Layouts hang on two anchors, which the unit's row places and scales. Their nodes are lent by the effect pool.
#pragma once

#include "engine/node/Node.h"

#include <map>
#include <span>
#include <vector>

namespace varn {

class ConfResCsb;
class FightActor;

class ActorEffects {
public:
    using Ids = std::span<const int32_t>;

    explicit ActorEffects(FightActor& actor) : m_actor(actor) {}

    // Before and after the body is added.
    void addBottomAnchor();
    void addTopAnchor();
    // Places the anchors, and makes ready what units of its row and skin always bring along.
    void initEffectNode();
    void process(float dt)
    {
        m_counterTimer += dt;
        if (!m_followers.empty()) processEffectNode();
    }
    void setVisible(bool visible);
    // When the actor leaves.
    void release();

    engine::Node* getEffectBottomNode() const { return m_pEffectBottom; }
    engine::Node* getEffectTopNode() const { return m_pEffectTop; }
    // How large its kind of unit wears the ring of a speed-up.
    float getEffectScale() const { return m_effectScale; }

    // Rows of ConfResCsb; a missing one ends the list.
    void prepare(Ids ids);
    void playAniByCfgId(Ids ids);
    // Also tells the layouts that it showed; plays nothing in the screen's layers.
    void playAniByCfgId(Ids ids, std::vector<engine::Node*>& shown);
    void stopAniByCfgId(Ids ids);

    // Rows of ConfTrigger, then three times rows of ConfTriggerEffect.
    void playAniTrigger(Ids triggers);
    void playAniFailEffect(Ids effects);
    void playAniSuccEffect(Ids effects);
    void playAniDisableEffect(Ids effects);
    void updateShield(bool on);
    void setAttMulCount(int32_t count);
    int32_t getAttMulCount() const { return m_attMulCount; }
    void playActionHurtByCounter();
    void playHeroSkillEffect(int32_t skillSn);

private:
    struct Follower {
        engine::WeakPtr<engine::Node> node;
        const ConfResCsb* row;
    };

    template <class Row>
    void placeAnchors(const Row& row);
    void processEffectNode();
    engine::Node* anchorOf(const ConfResCsb& row) const;
    engine::Node* getEffectNode(const ConfResCsb& row);
    engine::Node* getEffectNodeInSelf(const ConfResCsb& row);
    engine::Node* getEffectNodeInBattle(const ConfResCsb& row);
    engine::Node* playAniByCsb(const ConfResCsb& row);
    void playAniInMap(const ConfResCsb& row);
    void playAniByType(const ConfResCsb& row);
    void playInvisibility(int32_t type);
    void play(Ids bottom, Ids top, int32_t sound);

    float m_counterTimer = 0; // since the last counter-hit was shown
    std::vector<Follower> m_followers;
    FightActor& m_actor;
    engine::Node* m_pEffectBottom = nullptr; // the actor's children
    engine::Node* m_pEffectTop = nullptr;
    const ConfResCsb* m_attMulRow = nullptr; // its node is fetched when there is a count to show
    engine::WeakPtr<engine::Node> m_pAttMulNode;
    std::map<int32_t, engine::WeakPtr<engine::Node>> m_effectNodes;
    int32_t m_attMulCount = 0;
    float m_effectScale = 1;
    bool m_visible = true;
};

} // namespace varn
