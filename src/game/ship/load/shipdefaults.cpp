#include "game/ship/load/shipdefaults.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ship/load/curveline.h"
#include "game/ship/load/damageparams.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/systems/curves.h"

#include <algorithm>

namespace {

struct Defaults {
    ShipDefaults values;
    std::vector<RDefaultResourceParameters> curves;
};
ProgramState<Defaults> defaults;

template <class Record>
struct NumberKey {
    std::string_view key;
    double Record::*field;
};

#define KEY(Record, name) \
    { #name, &Record::name }
constexpr NumberKey<ShipDefaults> numberKeys[] = {
    KEY(ShipDefaults, SensorThresholdForTransporters),
    KEY(ShipDefaults, MaxTractorRange),
    KEY(ShipDefaults, TractorDistance),
    KEY(ShipDefaults, SensorPrecision1),
    KEY(ShipDefaults, SensorPrecision2),
    KEY(ShipDefaults, MinimumSensorLevelForSeeingShips),
    KEY(ShipDefaults, SensorBoostForSeeingTractoredShips),
    KEY(ShipDefaults, SensorBoostForSeeingDamagedShips),
    KEY(ShipDefaults, SensorBoostForSeeingDamagedShipsDecayRate),
};
// Each of these has a twin with "AI" in front.
constexpr NumberKey<GlimpseParameters> glimpseKeys[] = {
    KEY(GlimpseParameters, ProbShipSeenIn1SecAtSensorPrecision1),
    KEY(GlimpseParameters, ProbShipSeenIn1SecAtSensorPrecision2),
    KEY(GlimpseParameters, ProbGlimpseOfShipLostIn1SecAtSensorPrecision1),
    KEY(GlimpseParameters, ProbGlimpseOfShipLostIn1SecAtSensorPrecision2),
    KEY(GlimpseParameters, MaxTimeInSecWithoutAGlimpse),
    KEY(GlimpseParameters, MaxTimeInSecWithAGlimpse),
};
#undef KEY

double* numberOf(std::string_view key) {
    ShipDefaults& values = defaults->values;
    for (const auto& row : numberKeys)
        if (textEqualNoCase(key, row.key)) return &(values.*row.field);
    const bool forAi = textStartsNoCase(key, "AI");
    GlimpseParameters& glimpse = forAi ? values.aiGlimpse : values.glimpse;
    for (const auto& row : glimpseKeys)
        if (textEqualNoCase(key.substr(forAi ? 2 : 0), row.key)) return &(glimpse.*row.field);
    return nullptr;
}

class DefaultsReader {
public:
    DefaultsReader(std::string_view text, std::string_view file) : rest_(text), file_(file) {}

    void readAll() {
        while (const auto line = getNextNonCommentLine())
            if (!apply(*line)) return;
    }

private:
    // Nothing at a line without a colon, and at the file's last line.
    std::optional<DefinitionLine> getNextNonCommentLine() {
        while (!rest_.empty()) {
            const size_t length = std::min(rest_.find('\n'), rest_.size() - 1) + 1;
            const std::string_view text = rest_.substr(0, length);
            rest_.remove_prefix(length);
            ++number_;
            if (text.starts_with('#')) continue;
            auto line = definitionSplitLine(text, file_, number_);
            if (!line && !textTrim(rest_).empty())
                logDataFault(file_, number_, {}, "malformed line! A line needs a colon.");
            if (!line || rest_.empty()) break;
            line->key = textTrimStart(line->key, " ");
            return line;
        }
        return {};
    }

    // False ends the reading.
    bool apply(const DefinitionLine& line) {
        if (textEqualNoCase(line.key, "BeginResourceParameters"))
            return ReadDefaultResourceParameters(line);
        if (textEqualNoCase(line.key, "ScannerParameters")) return readScanner(line);
        if (textEqualNoCase(line.key, "DamageParameters"))
            damageParamsParseLine(line);
        else if (double* const number = numberOf(line.key))
            *number = definitionFloat(line.value);
        else
            line.fault("unknown key");
        return true;
    }

    static bool readScanner(const DefinitionLine& line) {
        const auto fields = definitionFields(line.value);
        if (fields.size() < 4) {
            line.fault("malformed ScannerParameters line");
            return false;
        }
        ScannerCurve& curve = defaults->values.scanner;
        curve.fullDistance = definitionFloat(fields[0]);
        const double halfDistance = definitionFloat(fields[1]);
        curve.floorDistance = definitionFloat(fields[2]);
        curve.floorQuality = definitionFloat(fields[3]);

        const double span = curve.floorDistance - curve.fullDistance;
        const double r = span > 0 ? (halfDistance - curve.fullDistance) / span : 0;
        if (r <= 0 || r >= 0.5) {
            line.fault(textFormat("the half-quality distance must lie between %g and %g",
                                  curve.fullDistance, curve.fullDistance + span / 2));
            return false;
        }
        curve.y = (1 - r) / r * ((1 - r) / r);
        curve.slope = (curve.y - 1) / span;
        curve.lnY = std::log(curve.y);
        curve.inverseLnY = 1 / curve.lnY;
        return true;
    }

    bool ReadDefaultResourceParameters(const DefinitionLine& begin) {
        if (!defaults->curves.empty()) {
            begin.fault("can only call ReadDefaultResourceParameters once!");
            return false;
        }
        constexpr std::array keys{"OutputParams", "ChargeRateParams", "MaxChargeParams"};
        while (const auto line = getNextNonCommentLine()) {
            if (textEqualNoCase(line->key, "EndResourceParameters")) break;
            RDefaultResourceParameters entry;
            entry.name = line->key;
            entry.scope =
                curveParseScope(definitionFields(line->value)[0]).value_or(CurveScope::NODEONLY);
            for (size_t i = 0; i < keys.size(); ++i)
                if (!readCurve(keys[i], entry.name, entry.sets[i])) return false;
            defaults->curves.push_back(std::move(entry));
        }
        return true;
    }

    bool readCurve(const char* key, const std::string& system, ResourceFunctionParams& params) {
        const auto refuse = [&](const char* why) {
            logDataFault(file_, number_, system, std::string(key) + ": " + why);
            return false;
        };
        const auto line = getNextNonCommentLine();
        if (!line || !textEqualNoCase(line->key, key)) return refuse("this line was expected");
        const CurveText curve = curveParse(definitionFields(line->value));
        if (curve.numberCount < 8) return refuse("malformed line: it takes eight numbers");
        params = curve.params;
        if (params.log && params.plow <= 0) return refuse("powerLow must exceed 0 when log used!");
        if (params.plow < 0) return refuse("Cannot have powerLow parameter < 0!");
        resourceParamsPrepare(nullptr, params);
        return true;
    }

    std::string_view rest_, file_;
    int number_ = 0;
};

}  // namespace

ShipDefaults& shipDefaults() { return defaults->values; }

std::span<const RDefaultResourceParameters> defaultResourceParameters() { return defaults->curves; }
void freeDefaultResourceParameters() { defaults->curves.clear(); }

void readShipDefaultFile() {
    constexpr std::string_view path = "ships/rsrcprms.dft";
    const auto text = definitionReadFile(path);
    if (!text) logDataFault(path, 0, {}, "Unable to open ship default file.");
    readShipDefaultText(text.value_or(""), path);
}

void readShipDefaultText(std::string_view text, std::string_view fileName) {
    defaults->values = {};
    DefaultsReader(text, fileName).readAll();
}
