using Newtonsoft.Json;

namespace Rollendra.Game.Blocks;

/// <summary>How much a stored file contains, counted without creating any objects from it.</summary>
/// <param name="Blocks">JSON objects in lists: blocks, the nodes of scripts, the properties of materials.</param>
/// <param name="Values">All JSON tokens, names included, since each takes memory once the file is loaded.</param>
/// <param name="Letters">The length of all texts together, without the names of properties.</param>
/// <param name="Depth">How deep blocks are nested.</param>
internal readonly record struct FileContents(double Blocks, double Values, double Letters, double Depth)
{
    /// <summary>Counts the contents of a file with blocks, without creating any of them.</summary>
    /// <param name="onPlacedGroup">Called for each placed group with its id and how deep it is nested.</param>
    public static FileContents Read(byte[] file, Action<string, int>? onPlacedGroup = null)
    {
        // Uses the same reader as for loading the file later, so that both agree on what is valid JSON.
        using var reader = new HandEditedJsonReader(new StreamReader(new MemoryStream(file)))
        {
            DateParseHandling = DateParseHandling.None,
            MaxDepth = JsonProfiles.MaxDepth,
            PropertyNameTable = new DefaultJsonNameTable(),
        };
        var found = new FileContents();
        var openContainers = new Stack<JsonContainer>();
        try
        {
            while (reader.Read()) found = AddToken(found, reader, openContainers, onPlacedGroup);
        }
        catch (JsonException)
        {
            // Loading the file will fail at the same place and report the error.
        }

        return found;
    }

    /// <summary>Returns an upper estimate of what a file will contain when the tree is saved to it.</summary>
    /// <param name="depth">How many blocks the tree is nested in.</param>
    public static FileContents Estimate(TreeNode<SerializedBlock> tree, Action<string, int>? onPlacedGroup = null, int depth = 0)
    {
        // Number of JSON tokens for a block without attributes. Each attribute adds two: its name and its text.
        const int valuesOfABlock = 20;
        var item = tree.Item;
        var attributes = item?.Attributes ?? [];
        if (item is { Group: true, ID: { } id }) onPlacedGroup?.Invoke(id, depth);

        var isRoot = depth == 0;
        var letters = item is null ? 0 : (item.Name?.Length ?? 0) + (item.GUID?.Length ?? 0) + (item.ID?.Length ?? 0);
        var found = new FileContents(
            Blocks: isRoot ? 0 : 1,
            Values: valuesOfABlock + 2 * attributes.Count,
            Letters: letters + attributes.Values.Sum(text => text?.Length ?? 0),
            Depth: depth);
        foreach (var child in tree.Children) found = found.CombinedWith(Estimate(child, onPlacedGroup, depth + 1));
        return found;
    }

    /// <summary>A JSON object or array that is being read.</summary>
    /// <param name="Blocks">How many blocks it is nested in, itself included.</param>
    private sealed record JsonContainer(bool IsList, int Blocks)
    {
        public string? Member;
        public string? Id;
        public bool IsGroup;
    }

    /// <summary>Counts the token at which the reader is.</summary>
    private static FileContents AddToken(
        FileContents found, JsonReader reader, Stack<JsonContainer> openContainers, Action<string, int>? onPlacedGroup)
    {
        found = found with { Values = found.Values + 1 };
        var container = openContainers.TryPeek(out var innermost) ? innermost : null;
        switch (reader.TokenType)
        {
            case JsonToken.StartObject:
                // Objects in lists are counted as blocks. Most are blocks; script nodes and material properties need about as much memory.
                var isBlock = container is { IsList: true };
                openContainers.Push(new JsonContainer(IsList: false, (container?.Blocks ?? 0) + (isBlock ? 1 : 0)));
                if (!isBlock) break;
                found = found with { Blocks = found.Blocks + 1, Depth = Math.Max(found.Depth, openContainers.Peek().Blocks) };
                break;
            case JsonToken.StartArray:
                openContainers.Push(new JsonContainer(IsList: true, container?.Blocks ?? 0));
                break;
            case JsonToken.EndObject or JsonToken.EndArray:
                openContainers.Pop();
                if (container is { IsGroup: true, Id: { } id }) onPlacedGroup?.Invoke(id, container.Blocks);
                break;
            case JsonToken.PropertyName:
                container!.Member = (string)reader.Value!;
                break;
            default:
                var text = reader.Value as string;
                if (container is { Member: "ID" }) container.Id = text;
                if (container is { Member: "Group" })
                    container.IsGroup = bool.TryParse(reader.Value?.ToString(), out var isGroup) && isGroup;
                return found with { Letters = found.Letters + (text?.Length ?? 0) };
        }

        return found;
    }

    /// <summary>Adds up everything except the depth, of which the result has the larger one.</summary>
    public FileContents CombinedWith(FileContents other) =>
        new(Blocks + other.Blocks, Values + other.Values, Letters + other.Letters, Math.Max(Depth, other.Depth));
}
