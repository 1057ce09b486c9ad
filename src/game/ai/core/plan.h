// Plan graphs: what an agent intends.
//
// A choice node picks one of its children, a sequence runs them in order, and a leaf stands for
// one behaviour, whose process tree it builds when the walk reaches it. The tree of a choice or a
// sequence runs beside its children. The root never ends: it starts over.
//
// A graph gets its agent when it is installed, so a constructor only stores its arguments.
#pragma once

#include "game/ai/core/process.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

enum class PlanType { choice, sequence, leaf };
enum class Verdict { choose, veto, mandate };

class RPlan : public Referable, public Listed<RPlan> {
public:
    explicit RPlan(std::string_view name, PlanType type = PlanType::leaf,
                   std::vector<Plan> children = {});
    RPlan(const RPlan&) = delete;
    virtual ~RPlan();

    void AddChildren(std::vector<Plan> children);  // in front of those that it has
    void SetName(std::string_view name) { name_ = name; }
    void setAgent(RIA* agent);  // of all below it too

    // --- What kinds of plans override
    virtual ProcessPtr BuildProcessTree() { return nullptr; }  // a leaf without one idles
    virtual double Value() { return 1; }
    virtual Verdict VetoMandateOrChooseStatus() { return Verdict::choose; }
    virtual void OnChosen() {}
    virtual void OnFinished() {}
    virtual void EvaluateVetoMandate();
    virtual void ReleaseProcessTree();
    virtual void PrintActivePart() const;

    // --- The walk
    // Goes down the current children. `fresh` asks for something new from here on, and is set by
    // a node that has ended; `found` is set once a new leaf runs.
    void Walk(bool& fresh, bool& found);
    bool walkOn();  // from the root; true when a new leaf runs
    void Restart();
    void ReleaseSubtree();
    void removeProcessTree();
    RPlan* ChooseChild();  // null when all are vetoed
    void Expand();

    const std::string& name() const { return name_; }
    PlanType type() const { return type_; }
    RIA* agent() const { return agent_; }
    RPlan* parent() const { return parent_; }  // of a shared node: the one that last walked it
    RPlan* currentChild() const { return currentChild_; }
    std::span<const Plan> children() const { return children_; }
    Verdict verdict() const { return verdict_; }  // of the last evaluation
    int uses() const { return uses_; }

    int repeatCount = 1;  // rounds of a choice or a sequence
    double lastValue = 0;

protected:
    void printPath(const char* mark) const;

private:
    void walkSequence(bool& fresh, bool& found);
    void walkChoice(bool& fresh, bool& found);
    void walkChild(RPlan* child, bool& fresh, bool& found);
    bool currentChildHasEnded(bool& fresh, bool& found, const char* error);
    bool goesAnotherRound();
    RPlan* drawChild(std::span<RPlan* const> candidates) const;

    std::string name_;
    PlanType type_;
    std::vector<Plan> children_;
    RPlan *parent_ = nullptr, *currentChild_ = nullptr;
    size_t position_ = 0;  // of a sequence's current child
    RIA* agent_ = nullptr;
    Ref<RProcess> processTree_;
    Verdict verdict_ = Verdict::choose;
    int repetitions_ = 0, uses_ = 0;
};

// A candidate's share in a draw among `count` whose values run from lowest to highest. A
// randomness of 0 leaves only the best, 1 makes all alike.
double planChoiceWeight(double value, int count, double lowest, double highest, double randomness);
// x to the next whole power at or above n; 0 once the product is below 1e-6.
double planIntegerPower(double x, double n);

struct PlanPlace {
    const RPlan* root;
    int depth;
};
PlanPlace planRootAndDepth(const RPlan& plan);
void PrintNodeUsage(const RPlan& root);
void PrintAllPlans();
