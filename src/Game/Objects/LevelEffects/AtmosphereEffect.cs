using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Changes a level's air or light once, as soon as its values are loaded: cameras and themes go on from what it sets.</summary>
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
