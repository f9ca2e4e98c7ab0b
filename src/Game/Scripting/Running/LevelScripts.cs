using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scripting;

/// <summary>Counts the steps of all scripts of a level in a frame, and undoes their changes to materials when the level ends.</summary>
internal sealed class LevelScripts : Component
{
    private static LevelScripts? current;

    private readonly Dictionary<Material, Material> originals = [];
    private FrameStepCounter stepCounter;

    public static LevelScripts Current =>
        current is { IsAlive: true } ? current : current = new SceneObject("Scripts").AddComponent<LevelScripts>();

    /// <returns>The number of steps that all scripts have taken in this frame.</returns>
    public long SpendSteps(int steps) => stepCounter.Add(steps);

    /// <summary>Remembers a material before a script changes it, since shared materials outlive the level and must be restored.</summary>
    public void RememberOriginal(Material material)
    {
        if (!originals.ContainsKey(material)) originals[material] = material.Copy();
    }

    protected override void OnDestroy()
    {
        foreach (var (material, original) in originals) material.CopyValuesFrom(original);
        current = null;
    }
}

/// <summary>Counts steps, anew in each frame.</summary>
internal struct FrameStepCounter
{
    private long frame;
    private long total;

    /// <summary>Returns the number of steps in this frame so far.</summary>
    public long Add(int steps)
    {
        if (frame != Clock.Frame) total = 0;
        frame = Clock.Frame;
        total += steps;
        return total;
    }
}
