using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Applies a level's fog or light settings once, as soon as they are loaded, because cameras and themes build on them.</summary>
public abstract class AtmosphereEffect : Component, IBlockLoaded
{
    private bool applied;

    protected abstract void Apply();

    public void OnLoaded()
    {
        if (!Running) return;
        applied = true;
        Apply();
    }

    protected override void Start()
    {
        if (!applied) OnLoaded();
    }
}
