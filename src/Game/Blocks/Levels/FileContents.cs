using Newtonsoft.Json;

namespace Rollendra.Game.Blocks;

/// <summary>How much a stored file holds, counted without keeping any of it in memory.</summary>
/// <param name="Blocks">JSON objects in lists: blocks, the nodes of scripts, the properties of materials.</param>
/// <param name="Values">All JSON tokens, names included, since each takes memory once the file is loaded.</param>
/// <param name="Letters">The length of all texts together, without the names of properties.</param>
/// <param name="Depth">How deep blocks are nested.</param>
internal readonly record struct FileContents(double Blocks, double Values, double Letters, double Depth)
{
    /// <param name="placed">Called for each placed group with its id and how deep it is nested.</param>
    public static FileContents Read(byte[] file, Action<string, int>? placed = null)
    {
        // The same reader that loads the file later, so that both agree on what is valid JSON.
        using var reader = new HandEditedJsonReader(new StreamReader(new MemoryStream(file)))
        {
            DateParseHandling = DateParseHandling.None,
            MaxDepth = JsonProfiles.Deepest,
            PropertyNameTable = new DefaultJsonNameTable(),
        };
        var found = new FileContents();
        var open = new Stack<Place>();
        try
        {
            while (reader.Read()) found = Add(found, reader, open, placed);
        }
        catch (JsonException)
        {
            // Loading the file will stop at the same place, and report the error.
        }

        return found;
    }

    /// <summary>What a tree's file will hold at most.</summary>
    /// <param name="depth">How many blocks the tree is nested in.</param>
    public static FileContents Of(TreeNode<SerializedBlock> tree, Action<string, int>? placed = null, int depth = 0)
    {
        const int valuesOfABlock = 20;
        var item = tree.Item;
        var attributes = item?.Attributes ?? [];
        if (item is { Group: true, ID: { } id }) placed?.Invoke(id, depth);
        var letters = item is null ? 0 : (item.Name?.Length ?? 0) + (item.GUID?.Length ?? 0) + (item.ID?.Length ?? 0);
        var found = new FileContents(
            Math.Min(depth, 1), valuesOfABlock + 2 * attributes.Count, letters + attributes.Values.Sum(text => text?.Length ?? 0), depth);
        foreach (var child in tree.Children) found += Of(child, placed, depth + 1);
        return found;
    }

    /// <summary>A JSON object or array that is being read.</summary>
    /// <param name="Blocks">How many blocks it is nested in, itself included.</param>
    private sealed record Place(bool IsList, int Blocks)
    {
        public string? Member;
        public string? Id;
        public bool IsGroup;
    }

    private static FileContents Add(FileContents found, JsonReader reader, Stack<Place> open, Action<string, int>? placed)
    {
        found = found with { Values = found.Values + 1 };
        var around = open.TryPeek(out var place) ? place : null;
        switch (reader.TokenType)
        {
            case JsonToken.StartObject:
                var isBlock = around is { IsList: true };
                open.Push(new Place(IsList: false, (around?.Blocks ?? 0) + (isBlock ? 1 : 0)));
                if (isBlock) found = found with { Blocks = found.Blocks + 1, Depth = Math.Max(found.Depth, open.Peek().Blocks) };
                break;
            case JsonToken.StartArray:
                open.Push(new Place(IsList: true, around?.Blocks ?? 0));
                break;
            case JsonToken.EndObject or JsonToken.EndArray:
                open.Pop();
                if (around is { IsGroup: true, Id: { } id }) placed?.Invoke(id, around.Blocks);
                break;
            case JsonToken.PropertyName:
                around!.Member = (string)reader.Value!;
                break;
            default:
                var text = reader.Value as string;
                if (around is { Member: "ID" }) around.Id = text;
                if (around is { Member: "Group" }) around.IsGroup = bool.TryParse(reader.Value?.ToString(), out var isGroup) && isGroup;
                return found with { Letters = found.Letters + (text?.Length ?? 0) };
        }

        return found;
    }

    public static FileContents operator +(FileContents a, FileContents b) =>
        new(a.Blocks + b.Blocks, a.Values + b.Values, a.Letters + b.Letters, Math.Max(a.Depth, b.Depth));
}
