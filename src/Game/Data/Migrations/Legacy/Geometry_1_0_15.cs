using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>The blocks that all levels shared before 1.2.0, as stored in "Shared.json".</summary>
public sealed class Geometry_1_0_15
{
    public Dictionary<string, TreeNode<SerializedBlock>?> Basic = [];
    public Dictionary<string, TreeNode<SerializedBlock>?> Composite = [];
}
