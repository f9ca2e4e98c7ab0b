namespace Rollendra.Game.Blocks;

/// <summary>The attributes that a group exposes to level authors, each with the attributes of inner blocks that it sets.</summary>
public sealed class AdapterBindings
{
    public List<CompositeBinding> CompositeBindings = [];

    /// <summary>One exposed attribute, and the attributes of inner blocks that it sets.</summary>
    public sealed class CompositeBinding
    {
        public string Name = "";

        /// <summary>The key under which placed groups store their value of this attribute.</summary>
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
