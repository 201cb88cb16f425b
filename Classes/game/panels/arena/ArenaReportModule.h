// The reports of the arenas: the player's attacks on one tab and his defences on the other, the latest first, each with
// its replay. They are asked for when the panel has opened.
#pragma once

#include "game/panels/arena/ArenaKit.h"

#include <array>

namespace varn {

// Of either arena: their messages differ only by name.
struct ArenaReport {
    enum Type { Attack = 1, Defence = 2 };
    int32_t type = 0;
    int64_t recordId = 0;
    int64_t opponentId = 0;
    std::string name, locale;
    int32_t level = 0, icon = 0;
    int32_t stars = 0, percent = 0, scoreChange = 0;
    bool won = false;
    int64_t age = 0; // milliseconds, when it came
    int64_t receivedAt = 0;
};

class ArenaReportLine : public ArenaLine<ArenaReportLine, ArenaReport> {
public:
    using ArenaLine::ArenaLine;
    void setData(const ArenaReport& report) override;

protected:
    bool setUp(const char* layout);
    // What differs between the arenas.
    virtual void showOutcome() {}
    void showResultText(bool won);

private:
    void updateTime();
};

class ArenaReportItem : public ArenaReportLine {
public:
    using ArenaReportLine::ArenaReportLine;
    bool init() override;

private:
    struct Outline {
        engine::Color4B color;
        int width = 0;
    };
    void showOutcome() override;

    Outline m_victory; // the layout's own
};

class ArenaReportNewItem : public ArenaReportLine {
public:
    using ArenaReportLine::ArenaReportLine;
    bool init() override;

private:
    void showOutcome() override;
};

class ArenaReportsModule : public ArenaListModule {
protected:
    template <class Item>
    void setUpReports(const char* titleKey, const char* lineLayout, ArenaReport::Type first, ArenaReport::Type second);
    template <class Records>
    void keep(const Records& records);

private:
    void showTab(int tab);

    engine::WeakPtr<ArenaReportLine::List> m_list;
    std::array<ArenaReport::Type, 2> m_tabs{};
    std::vector<ArenaReport> m_reports;
};

class ArenaReportModule : public ArenaReportsModule {
    PANEL_CLASS
public:
    void onFadeInOver() override;
};

class ArenaReportNewModule : public ArenaReportsModule {
    PANEL_CLASS
public:
    void onFadeInOver() override;
};

} // namespace varn
