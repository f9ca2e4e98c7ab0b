using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes a proximity sensor in the level editor. Levels store the name of this class, so don't rename it.</summary>
public sealed class ProximityFragment : BoundFragment<Proximity>
{
    private ValueTrigger<float>? closeness;

    public override string Name => "proximity";
    public override IEnumerable<ITrigger> Triggers => closeness is null ? [] : [closeness];

    public Proximity? Proximity { get => Bound; set => Bound = value; }

    protected override void AddAttributes(Proximity sensor)
    {
        AddAttribute("RangeMin", () => sensor.RangeMin, value => sensor.RangeMin = value);
        AddAttribute("RangeMax", () => sensor.RangeMax, value => sensor.RangeMax = value);
        closeness = new ValueTrigger<float>(this, "Proximity");
        sensor.OnProximity += value => closeness.Value = value;
    }
}
