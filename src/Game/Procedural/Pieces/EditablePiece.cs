using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>A piece whose parameters are attributes of its block. Once the block is loaded, each change builds it anew.</summary>
public abstract class EditablePiece : ProceduralBase, IBlockLoaded
{
    protected bool IsLoaded { get; private set; }

    public virtual void OnLoaded()
    {
        IsLoaded = true;
        Build();
    }

    protected void Change<T>(ref T field, T value)
    {
        field = value;
        if (IsLoaded) Build();
    }
}
