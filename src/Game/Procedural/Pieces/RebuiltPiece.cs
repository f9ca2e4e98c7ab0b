using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A piece that is built when its block is loaded, and again whenever one of its settings changes.</summary>
public abstract class RebuiltPiece : Component, IBlockLoaded
{
    protected bool Loaded { get; set; }

    public virtual void OnLoaded()
    {
        Loaded = true;
        Build();
    }

    public abstract void Build();

    protected void Change<T>(ref T field, T value)
    {
        field = value;
        if (Loaded) Build();
    }
}
