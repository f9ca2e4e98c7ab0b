namespace Rollendra.Game.Blocks;

/// <summary>Stores the list of attributes that a group exposes, each with the attributes of inner blocks that it sets.</summary>
internal sealed class AdapterTransform : ITransformAttribute
{
    /// <summary>Escaped in names, since authors choose the names of a group's attributes and of a script's values.</summary>
    private const string Separators = "|&%:";

    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((AdapterBindings)value!).CompositeBindings.Select(Write));

    public object Deserialize(string value, TransformContext? context) =>
        new AdapterBindings { CompositeBindings = [.. value.Split('|').Select(Read)] };

    private static string Write(AdapterBindings.CompositeBinding composite)
    {
        var bindings = composite.Bindings.Select(binding => binding.Guid + ":" + PartText.Escape(binding.AttributeId, Separators));
        return $"{PartText.Escape(composite.Name, Separators)}&{composite.Id}&{string.Join('%', bindings)}";
    }

    private static AdapterBindings.CompositeBinding Read(string text)
    {
        var pieces = text.Split('&');
        var bindings = pieces.ElementAtOrDefault(2);
        return new AdapterBindings.CompositeBinding
        {
            Name = PartText.Unescape(pieces[0]),
            Id = pieces.ElementAtOrDefault(1),
            Bindings = string.IsNullOrEmpty(bindings) ? [] : [.. bindings.Split('%').Select(ReadBinding)],
        };
    }

    private static AdapterBindings.Binding ReadBinding(string text)
    {
        var pieces = text.Split(':');
        return new AdapterBindings.Binding { Guid = pieces[0], AttributeId = pieces.Length > 1 ? PartText.Unescape(pieces[1]) : null };
    }
}

/// <summary>Stores the values that a placed group has for its exposed attributes.</summary>
internal sealed class ConnectorsTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((ConnectorFragment.Connectors)value!).ConnectorList
            .Where(connector => connector.Value is not null)
            .Select(Write));

    public object Deserialize(string value, TransformContext? context) =>
        new ConnectorFragment.Connectors { ConnectorList = [.. value.Split('|').Select(Read)] };

    /// <summary>Not needed: the connector fragment itself keeps the values of attributes that the group no longer exposes.</summary>
    public bool IsWorthKeeping(string text, TransformContext context) => false;

    private static string Write(ConnectorFragment.Connector connector) =>
        connector.AttributeId + ":" + PartText.Escape(connector.Value, "|:");

    private static ConnectorFragment.Connector Read(string text)
    {
        var pieces = text.Split(':');
        return new ConnectorFragment.Connector { AttributeId = pieces[0], Value = pieces.Length > 1 ? PartText.Unescape(pieces[1]) : null };
    }
}
