using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Draws a block's row in the hierarchy.</summary>
public sealed class HierarchyFormatter : TreeNodeFormatter
{
    protected override string TextOf(object? item) => (item as SceneObject)?.Name ?? "";
}
