using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a block's name in its row of the hierarchy.</summary>
public sealed class HierarchyFormatter : TreeNodeFormatter
{
    protected override string TextOf(object? item) => (item as SceneObject)?.Name ?? "";
}
