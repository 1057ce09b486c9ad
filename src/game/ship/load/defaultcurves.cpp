#include "game/ship/load/defaultcurves.h"

#include "base/text.h"
#include "game/core/debug.h"
#include "game/resource/crew.h"
#include "game/ship/load/curveline.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/power.h"
#include "math/diagnostics.h"

#include <algorithm>

namespace {

using Curves = std::array<ResourceFunctionParams, 3>;

constexpr ResourceFunctionParams NeutralResourceFunctionParams{
    .lgndry = 1, .crew = 1, .dhigh = 1, .mdhigh = 1};
constexpr Curves neutralCurves{NeutralResourceFunctionParams, NeutralResourceFunctionParams,
                               NeutralResourceFunctionParams};

bool hasAncestorNamed(const Resource* resource, std::string_view name) {
    for (const Resource* above = resource->parent; above; above = above->parent)
        if (textEqualNoCase(above->name, name)) return true;
    return false;
}

void resourceApplyDefaultParameters(Resource* resource, const Curves& inherited) {
    const RDefaultResourceParameters* const record = defaultResourceParametersFind(resource);
    const bool isArea = resource->has(ResourceFlag::damageArea);
    const Curves& source = record ? record->sets : isArea ? neutralCurves : inherited;
    Curves own;
    for (size_t i = 0; i < own.size(); ++i) {
        ResourceFunctionParams& params = resource->*resourceCurves[i];
        if (!(params.plow >= 0)) resourceParamsCopy(source[i], params);
        resourceParamsPrepare(resource, params);
        own[i] = params;
    }
    for (const auto& child : resource->children) resourceApplyDefaultParameters(child.get(), own);
}

// A text about each system of the tree, indented by its depth.
class Dump {
public:
    explicit Dump(std::string title) : text_(std::move(title)) {}

    void add(size_t indent, std::string_view line) { text_.append(indent, ' ').append(line); }

    template <class Describe>
    void addTree(const ResourceList& nodes, const Describe& describe, size_t depth = 0) {
        for (const auto& node : nodes) {
            describe(*node, depth);
            addTree(node->children, describe, depth + 1);
        }
    }

    std::string print() const {
        debugPrint("%s", text_.c_str());
        return text_;
    }

private:
    std::string text_;
};

std::string powerUsage(const Resource& system) {
    const float wanted = resourceGetWantedPower(&system);
    const float on = std::min(wanted, resourceGetPowerLow(&system));
    std::string line =
        textFormat("%s wants power %7.2f [on:(%7.2f, %d) above: (%7.2f, %d)", system.name.c_str(),
                   wanted, on, system.powerLowPriority, wanted - on, system.abovePowerLowPriority);
    if (system.has(ResourceFlag::requestIsOutput))
        line += textFormat(" output: %7.1f", system.powerRequest);
    return line + textFormat("] gets %7.2f %s\n", system.receivedPower,
                             system.has(ResourceFlag::online) ? "ON" : "OFF");
}

std::string generatorReport(const Ship& ship) {
    std::string text = "Power Available:\n";
    double available = 0, possible = 0;
    for (size_t i = 0; i < ship.generators.size(); ++i) {
        const auto& generator = ship.generators[i];
        const double now = generator ? generatorCurrentOutput(&*generator) : 0;
        const double most = generator ? generatorMaxOutput(&*generator) : 0;
        text += textFormat("generator[%zu] power = %8.2f max = %8.2f\n", i, now, most);
        available += now;
        possible += most;
    }
    return text + "--------------------------------\n" +
           textFormat("Net power available = %8.2f max possible = %8.2f\n", available, possible);
}

std::string curveReport(const char* name, const ResourceFunctionParams& p) {
    return textFormat(
        "%s%splow %6.1f olow %8.2f phigh %6.2f ohigh %8.2f lgndry %5.2f crew %5.2f dhigh %5.2f "
        "mdhigh %5.2f ooff %5.2f\n",
        name, p.log ? "log " : "    ", p.plow, p.olow, p.phigh, p.ohigh, p.lgndry, p.crew, p.dhigh,
        p.mdhigh, p.ooff);
}

}  // namespace

void shipApplyDefaultResourceParameters(Ship* ship) {
    if (defaultResourceParameters().empty()) {
        debugPrint("ERROR: no RDefaultResourceParameters exist yet!\n");
        return;
    }
    ship->tractorDistance = static_cast<float>(shipDefaults().TractorDistance);
    for (const auto& system : ship->resources)
        resourceApplyDefaultParameters(system.get(), neutralCurves);
}

const RDefaultResourceParameters* defaultResourceParametersFind(const Resource* resource) {
    for (const auto& record : defaultResourceParameters())
        if (record.scope == CurveScope::NODEONLY && textEqualNoCase(record.name, resource->name))
            return &record;
    if (resource->has(ResourceFlag::damageArea) || !resource->parent) return nullptr;

    const bool isLeaf = resourceIsLeaf(resource);
    for (const auto& record : defaultResourceParameters()) {
        if (record.scope == CurveScope::CHILDRENONLY &&
            textEqualNoCase(record.name, resource->parent->name))
            return &record;
        if (record.scope == CurveScope::LEAVESONLY && isLeaf &&
            hasAncestorNamed(resource, record.name))
            return &record;
    }
    return nullptr;
}

void shipMarkManagedResources(Ship* ship) {
    for (Resource* facing : shipShieldFacings(ship)) resourceTreeMarkCloakBlocked(facing);
    for (Resource* system : {ship->ecm, ship->jamming, ship->tractorBeam, ship->transporter})
        resourceTreeMarkCloakBlocked(system);
}

void resourceTreeMarkCloakBlocked(Resource* resource) {
    if (!resource) return;
    resource->flags.set(ResourceFlag::cloakBlocked);
    for (const auto& child : resource->children) resourceTreeMarkCloakBlocked(child.get());
}

std::string shipDumpResourceTreeCharge(const Ship* ship) {
    Dump dump("CHARGE INFO USAGE for " + ship->name + "\n");
    dump.addTree(ship->resources, [&](const Resource& system, size_t depth) {
        dump.add(depth, textFormat("%s current charge %7.2f max charge %7.2f\n",
                                   system.name.c_str(), system.charge, system.maxCharge));
    });
    return dump.print();
}

std::string shipDumpResourceTreePowerUsage(const Ship* ship) {
    Dump dump("");
    std::string unindented;
    const auto add = [&](size_t depth, const std::string& line) {
        dump.add(depth, line);
        unindented += line;
    };
    add(0, textFormat("POWER USAGE for %s (crew quality is %f)\n", ship->name.c_str(),
                      shipGetCrewEfficiency(ship)));
    double desired = 0, received = 0;
    dump.addTree(ship->resources, [&](const Resource& system, size_t depth) {
        add(depth, powerUsage(system));
        desired += resourceGetWantedPower(&system);
        received += system.receivedPower;
    });
    add(0, textFormat("Total desired %8.2f received %8.2f\n", desired, received));
    add(0, generatorReport(*ship));
    AppendPrintf("junk.txt", "%s", unindented.c_str());
    return dump.print();
}

std::string shipDumpResourceTreeDamageInfo(const Ship* ship) {
    Dump dump("DAMAGE INFO for " + ship->name + "\n");
    dump.addTree(ship->resources, [&](const Resource& r, size_t depth) {
        dump.add(depth,
                 textFormat("%s eff %5.2f maxEff %5.2f interference %5.2f flags %x%x "
                            "dcProportion %8.4f damageModifier %8.4f\n",
                            r.name.c_str(), r.efficiency, r.maxEfficiency, r.interference,
                            r.flags.word(), r.flags2.word(), r.repairPriority, r.damageModifier));
        const size_t indent = depth + 6;
        dump.add(indent, textFormat("damageHurtsParent %6.2f parentDamageHurtsMe %6.2f "
                                    "parentDamageControlHelpsMe %6.2f\n",
                                    r.damageParams.toParent, r.damageParams.fromParent,
                                    r.damageParams.repairFromParent));
        if (!r.murderSuicide.empty()) dump.add(indent, "murder-suicide:\n");
        for (const MurderSuicideLink& link : r.murderSuicide)
            if (link.target)
                dump.add(indent, textFormat("do %6.2f damage to %s\n", link.fraction,
                                            link.target->name.c_str()));
        dump.add(0, "\n");
    });
    return dump.print();
}

std::string shipDumpResourceTreeResourceParams(const Ship* ship) {
    constexpr std::array names{"output ", "charge ", "max ch "};
    Dump dump("RESOURCE PARAMETERS for " + ship->name + "\n");
    dump.addTree(ship->resources, [&](const Resource& system, size_t depth) {
        dump.add(depth, system.name + "\n");
        for (size_t i = 0; i < names.size(); ++i)
            dump.add(depth + 4, curveReport(names[i], system.*resourceCurves[i]));
    });
    dump.add(0, "-------\n");
    return dump.print();
}
