// Plays a written visit against the local server, saves its pictures, and stops at the first step that fails.
#include "engine/base/Format.h"
#include "host/visit/Visitor.h"
#include "server/Reply.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iomanip>
#include <sstream>

namespace {

namespace fs = std::filesystem;
using visit::Visitor;

constexpr const char* kHelp = R"(usage: visit STRETCHES PICTURES [WxH]
Plays the files of the folder STRETCHES in the order of their names. A line is a step, "#" begins a comment:
  tap "Start"                 what says so or has that name, as soon as it is shown; "*" stands for any letters
  tap "Use" near "Gold pack"  the one of that row
  tap 568 320                 a point, from the lower left of 1136 x 640
  see "Victory" [SECONDS]     waits until it is shown
  gone "Victory" [SECONDS]    waits until it is not
  follow "Choose the radar."  taps where the tutorial's hand points until that is shown; without such a line there is no tutorial
  type 1 "anna"               into the first input that is shown
  drag X Y X Y  |  pinch FACTOR  |  back  |  wait SECONDS  |  picture NAME
)";

// Plays one visit in one game across all its files. Each line is read by play(), done by perform()
// and then judged by flaws(), so a step fails also when it worked on the screen but left a gap or
// a script error behind.
class Visit {
public:
    explicit Visit(fs::path pictures) : m_pictures(std::move(pictures)) {}
    // Runs before the members are destroyed, so the game ends while its server and log listener
    // are still there.
    ~Visit() { m_game.end(); }

    bool start(const engine::Size& screen)
    {
        if (!m_game.launchOnline(screen)) return false;
        // Frames between pictures need no drawing; savePicture() turns it on for its own frame.
        m_game.draw(false);
        return true;
    }

    void askForTutorial() { m_game.server.world().options.tutorial = true; }

    bool play(const fs::path& stretch)
    {
        std::ifstream file(stretch);
        int number = 0;
        for (std::string line; std::getline(file, line);) {
            // Counts blank lines and comments too, so the number in the message is the line's
            // place in the file.
            ++number;
            std::istringstream words(line);
            std::string deed;
            if (!(words >> deed) || deed.front() == '#') continue;
            // An empty text means success. The flaws are read only after a deed that was done;
            // otherwise the failed deed itself is the trouble.
            const std::string trouble = perform(deed, words) ? flaws() : "this could not be done\n";
            if (trouble.empty()) continue;
            std::printf("%s:%d: %s\n%sThe screen shows: %s\n", stretch.c_str(), number, line.c_str(), trouble.c_str(),
                        Visitor::screen().c_str());
            // Comes after the words on the screen are printed, because taking a picture steps the
            // game once more.
            picture("failed");
            return false;
        }
        return true;
    }

    void saveLog() const
    {
        std::ofstream file(m_pictures / "log");
        for (const std::string& line : m_game.log) file << line << '\n';
    }

private:
    // A line that cannot be read gives false, just like a deed that could not be done.
    bool perform(const std::string& deed, std::istream& words)
    {
        std::string what;
        engine::Vec2 from, to;
        float number = 0;
        if (deed == "tap") return tap(words);
        if (deed == "see" || deed == "gone") {
            if (!(words >> std::quoted(what))) return false;
            // A failed reading sets the number to 0 or leaves it unusable, so the default is put
            // in here.
            if (!(words >> number)) number = Visitor::kPatience;
            // One comparison serves both deeds: "see" ends when something is found, "gone" when
            // nothing is.
            return m_visitor.waitFor([&] { return (Visitor::find(what) != nullptr) == (deed == "see"); }, number);
        }
        if (deed == "follow") return words >> std::quoted(what) && m_visitor.followHand([&] { return Visitor::find(what); });
        if (deed == "type")
            return words >> number >> std::quoted(what) && number >= 1 && m_visitor.type(static_cast<size_t>(number) - 1, what);
        if (deed == "picture") return words >> what && picture(what);
        // With a number too few, as in "drag 10 20 30", the condition fails, no later branch
        // matches the deed, and the answer is false.
        if (deed == "drag" && words >> from.x >> from.y >> to.x >> to.y) m_visitor.drag(from, to);
        else if (deed == "pinch" && words >> number && number > 0) m_visitor.pinch(Visitor::middleOf(Visitor::scene()), number);
        else if (deed == "wait" && words >> number) m_visitor.wait(number);
        else if (deed == "back") Visitor::press(engine::Key::Back);
        else return false;
        return true;
    }

    bool tap(std::istream& words)
    {
        // A quote tells words from a point. Only peeked at, it stays in the stream for
        // std::quoted.
        if ((words >> std::ws).peek() != '"') {
            engine::Vec2 point;
            if (words >> point.x >> point.y) m_visitor.tapAt(point);
            return !words.fail();
        }
        std::string what, near, other;
        words >> std::quoted(what);
        // When the line ends after the first words, reading fails here and it is a plain tap.
        if (!(words >> near >> std::quoted(other)) || near != "near") return m_visitor.tap(what);
        // Waits for the pair first, as either part may still be coming, then looks it up again for
        // the tap.
        return m_visitor.waitFor([&] { return Visitor::findNear(what, other); }) && m_visitor.tap(Visitor::findNear(what, other));
    }

    bool picture(const std::string& name)
    {
        // The number keeps the pictures in the order of taking and apart when names repeat: the
        // first "shop" is 001-shop.png. It rises even when saving fails.
        const fs::path path = m_pictures / engine::format("%03d-%s.png", m_taken + 1, name);
        ++m_taken;
        std::puts(path.c_str());
        return m_game.savePicture(path);
    }

    // What went wrong behind the screen since the last step.
    std::string flaws()
    {
        // Taking empties the gaps, and m_linesRead remembers how far the log was read, so each
        // flaw is charged to one step only.
        std::string lines = m_game.gaps.take();
        for (; m_linesRead < m_game.log.size(); ++m_linesRead)
            if (m_game.log[m_linesRead].find("script error") != std::string::npos) lines += m_game.log[m_linesRead] + "\n";
        return lines;
    }

    // Must stay declared before the visitor, which is built with a reference to it.
    visit::LocalGame m_game{{.commands = true}};
    Visitor m_visitor{m_game};
    fs::path m_pictures;
    int m_taken = 0;
    size_t m_linesRead = 0;
};

bool followsTutorial(const fs::path& stretch)
{
    std::ifstream file(stretch);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with("follow ")) return true;
    return false;
}

} // namespace

int main(int argc, char** argv)
{
    engine::Size screen;
    // Both numbers of the size must be read, as in 1136x640. Without the argument the size stays
    // empty and the launch makes no window of its own.
    if (argc < 3 || argc > 4 || !fs::is_directory(argv[1]) ||
        (argc == 4 && std::sscanf(argv[3], "%fx%f", &screen.width, &screen.height) != 2)) {
        std::fputs(kHelp, stderr);
        return 2;
    }
    // A directory is listed in no fixed order, so the sorting decides the order of play.
    std::vector<fs::path> stretches(fs::directory_iterator(argv[1]), {});
    std::sort(stretches.begin(), stretches.end());
    fs::create_directories(argv[2]);

    Visit visit(argv[2]);
    // All files are searched before the start, since the choice holds for the whole game; one
    // "follow" line in one of them is enough.
    if (std::ranges::any_of(stretches, followsTutorial)) visit.askForTutorial();
    // Stops at the first file that fails. The files share one game, so each goes on from where the
    // last one left it.
    const bool played =
        visit.start(screen) && std::all_of(stretches.begin(), stretches.end(), [&](const fs::path& path) { return visit.play(path); });
    // Written after a failure too, when the log is needed most.
    visit.saveLog();
    return played ? 0 : 1;
}
