using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The content of "Shared.json", which contained the blocks that all levels could use before 1.2.0.</summary>
public sealed class Geometry_1_0_15
{
    public Dictionary<string, TreeNode<SerializedBlock>?> Basic = [];
    public Dictionary<string, TreeNode<SerializedBlock>?> Composite = [];
}
