/*
 * Registers attributes that read and write the knife's own fields, so no value is kept here; only
 * a new path needs more, as the course and slot meshes derive from it.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets level authors edit the path and timing of a knife.</summary>
public sealed class KnifeFragment : ListedFragment
{
    public Knife knife = null!;

    public override string Name => "knife";

    public BlockAttribute<BezierCurve> Path { get; private set; } = null!;

    protected override void Awake()
    {
        Path = new(() => knife.path, SetPath, "Path");
        AddAttribute(Path);
        // Stored unchecked: the knife itself turns negative or NaN seconds into 0 when reading
        // them.
        AddAttribute("Time", () => knife.time, value => knife.time = value);
        AddAttribute("Delay", () => knife.delay, value => knife.delay = value);
        AddAttribute("EaseHorizontal", () => knife.easeHorizontal, value => knife.easeHorizontal = value);
        AddAttribute("EaseVertical", () => knife.easeVertical, value => knife.easeVertical = value);
        AddAttribute("Circular", () => knife.circular, value => knife.circular = value);
    }

    private void SetPath(BezierCurve? path)
    {
        // Null keeps the current path, which is then simply rebuilt.
        knife.path = path ?? knife.path;
        knife.UpdatePath();
    }
}
