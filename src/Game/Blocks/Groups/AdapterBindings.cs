namespace Rollendra.Game.Blocks;

/// <summary>Which attributes of its inner blocks a group offers as its own.</summary>
public sealed class AdapterBindings
{
    public List<CompositeBinding> CompositeBindings = [];

    /// <summary>An attribute of the group, and the inner attributes that get its value.</summary>
    public sealed class CompositeBinding
    {
        public string Name = "";

        /// <summary>The key under which the placed copies of the group store their values.</summary>
        public string? Id;
        public List<Binding> Bindings = [];

        public override string ToString() => $"{Name} {Bindings.Count}";
    }

    /// <summary>One attribute of one inner block.</summary>
    public sealed class Binding
    {
        public string? Guid;

        /// <summary>The attribute's key in its block.</summary>
        public string? AttributeId;

        public override string ToString() => $"{AttributeId}[{Guid}]";
    }
}
