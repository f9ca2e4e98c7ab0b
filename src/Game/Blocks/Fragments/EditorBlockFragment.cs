/*
 * Fulfils the fragment interface with empty lists and null names, so by default there is nothing
 * to show, store or connect. Saving or loading a whole block can include such a fragment, because
 * the dictionary overloads return empty key sets. The overloads for a single attribute throw.
 */
namespace Rollendra.Game.Blocks;

/// <summary>Base of fragments that only exist in the level editor. They are removed when the level is played.</summary>
public abstract class EditorBlockFragment : Component, IBlockFragment, IBuilderOnly
{
    public bool Show => false;
    string? IBlockFragment.Name => null;
    public string? ShowName => null;
    public IEnumerable<IBlockAttribute> Attributes => [];
    public IEnumerable<ITrigger> Triggers => [];
    public IEnumerable<BlockAction> Actions => [];

    public string Save(IBlockAttribute attribute) => throw new NotImplementedException();

    /// <summary>
    /// Leaves the dictionary untouched unless a subclass overrides it.
    /// </summary>
    public virtual HashSet<string> Save(Dictionary<string, string> attributes) => [];

    public virtual HashSet<string> Load(Dictionary<string, string> attributes) => [];

    public object Load(IBlockAttribute attribute, string value, object? original) => throw new NotImplementedException();

    public void Setup(MaterialProvider? materialManager, ScriptProvider? scriptProvider, BlockGuidManager? guidManager, ILogger? logger) { }
}
