using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scripting;

/// <summary>Counts the work of all scripts of a level. Restores the materials that they have changed when the level ends.</summary>
internal sealed class LevelScripts : Component
{
    private static LevelScripts? current;

    private readonly Dictionary<Material, Material> originals = [];
    private FrameStepCounter stepCounter;

    public static LevelScripts Current =>
        current is { IsAlive: true } ? current : current = new SceneObject("Scripts").AddComponent<LevelScripts>();

    /// <summary>Adds to the work of this frame, which is counted in steps (see <see cref="ScriptLimits"/>). Returns the total.</summary>
    public long SpendSteps(int steps) => stepCounter.Add(steps);

    /// <summary>Saves a material before a script changes it. Shared materials outlive the level, so they have to be restored.</summary>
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

/// <summary>Counts the steps of the current frame.</summary>
internal struct FrameStepCounter
{
    private long frame;
    private long total;

    /// <summary>Adds steps, and returns the total of this frame.</summary>
    public long Add(int steps)
    {
        if (frame != Clock.Frame) total = 0;
        frame = Clock.Frame;
        total += steps;
        return total;
    }
}
