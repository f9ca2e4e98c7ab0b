using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Sets a level's fog or light once, as soon as its values are loaded, so that cameras and themes can build on them.</summary>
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
