/*
 * Searches the workshop service, fetches single items and downloads their files, using a new
 * WorkshopConnection for each operation, so byte and time limits apply per call. Query and GetById
 * go through Get, which turns a response into objects or an exception. Download checks the whole
 * item first, then saves its files in parallel over one shared connection. No state is kept
 * between calls.
 */
using System.Globalization;
using System.Runtime.ExceptionServices;
using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Workshop;

/// <summary>Client of the workshop service, whose address is in the settings.</summary>
public sealed class AzureWorkshopImpl : IWorkshop
{
    private const int MaxResponseBytes = 8 << 20;
    private const int MaxResponseValues = LevelSizeCheck.MaxValues;

    private const int MaxFiles = 5_000;

    /// <summary>Maximum number of characters that are shown of a server's error page, so that they fit into a dialog.</summary>
    private const int MaxMessageLength = 300;

    /// <summary>
    /// UTF8.GetString keeps a leading byte order mark, so Get trims it before parsing.
    /// </summary>
    private const char ByteOrderMark = '\uFEFF';

    /// <summary>
    /// Ignoring nulls lets Files and Tags keep their empty lists when the service sends null.
    /// Date-like strings stay as they are, and names such as "$type" are treated as ordinary
    /// properties.
    /// </summary>
    private static readonly JsonSerializerSettings jsonSettings = new()
    {
        NullValueHandling = NullValueHandling.Ignore,
        DateParseHandling = DateParseHandling.None,
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
    };

    public async Task<IEnumerable<WorkshopItem>> Query(
        string? search, WorkshopQuerySort sort, IEnumerable<WorkshopItem.ItemType> types, TimeSpan time,
        int limit, int page, bool featuredOnly)
    {
        // The offset is computed as a long so that large pages can't overflow: limit 20 and page 3
        // give 20 * 2 = 40.
        var now = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        (string Name, object? Value)[] parameters =
        [
            ("text", search),
            ("sort", sort == WorkshopQuerySort.Date ? "TimeStamp" : "Vote"),
            ("types", string.Join(',', types.Select(type => (int)type))),
            ("limit", limit),
            ("offset", limit * (page - 1L)),
            ("timeFrom", now - (long)time.TotalSeconds),
            ("timeTo", now),
            ("featuredOnly", featuredOnly),
        ];
        var query = string.Join('&', parameters.Select(parameter => $"{parameter.Name}={Escape(parameter.Value)}"));
        // Reads raw tokens first, so that one malformed item fails alone in ToItem and not the
        // whole list.
        var items = await Get<List<JToken>>("/api/QueryItems?" + query, "Failed to get workshop items");
        // Invalid items are dropped before the limit is applied, which also holds if the service
        // sends too many.
        return [.. items.Select(ToItem).OfType<WorkshopItem>().Take(limit)];

        static string Escape(object? value) => Uri.EscapeDataString(Convert.ToString(value, CultureInfo.InvariantCulture)!);
    }

    public Task<WorkshopItem> GetById(ulong id) => Get<WorkshopItem>($"/api/GetItem?id={id}", "Failed to get workshop item");

    public async Task Download(
        WorkshopItem item, string path, Action<FileItem, float> progress, CancellationToken cancellationToken = default)
    {
        if (item.Files.Count > MaxFiles) throw new InvalidDataException($"The item has more than {MaxFiles} files.");
        using var connection = new WorkshopConnection(WorkshopUtils.MaxItemBytes);
        // Disposed before the connection, so a late cancellation can't reach a disposed one.
        using var registration = cancellationToken.Register(connection.CancelAll);

        // Check all URLs and paths before the first download starts.
        var files = item.Files.ConvertAll(file =>
            (File: file, Url: connection.ParseUrl(file?.Url), Path: ItemPaths.GetFilePath(item, file!, path)));

        // Only report the first failure. It cancels the other downloads, which then fail, too.
        Exception? failure = null;
        // Each task catches its own exception, so WhenAll waits until all have ended, and only
        // then is the connection disposed.
        await Task.WhenAll(files.Select(async entry =>
        {
            try
            {
                await connection.Save(entry.Url, entry.Path, new Progress<float>(fraction => progress(entry.File, fraction)));
            }
            catch (Exception error)
            {
                // A real error replaces a mere cancellation, but never an earlier real error.
                if (failure is null or OperationCanceledException) failure = error;
                connection.CancelAll();
            }
        }));
        // Comes before the failure check, so that a cancellation by the caller is reported as
        // such.
        cancellationToken.ThrowIfCancellationRequested();
        // Rethrows with the original stack trace.
        if (failure != null) ExceptionDispatchInfo.Throw(failure);
    }

    /// <summary>Converts a search result. Returns null for invalid items, so that the others can still be shown.</summary>
    private static WorkshopItem? ToItem(JToken item)
    {
        try
        {
            return item.ToObject<WorkshopItem>(JsonSerializer.Create(jsonSettings));
        }
        catch (JsonException error)
        {
            EngineLog.Warning($"An item of the workshop is left out: {error.Message.Truncate(MaxMessageLength)}");
            return null;
        }
    }

    private static async Task<T> Get<T>(string request, string errorText) where T : class
    {
        using var connection = new WorkshopConnection(MaxResponseBytes);
        var url = connection.ParseUrl(WorkshopConnection.Address + request);
        // The status is checked after reading the body, because the error message quotes it.
        var (status, body) = await connection.Read(url);
        var text = Encoding.UTF8.GetString(body).TrimStart(ByteOrderMark);
        if (!HttpStatus.IsSuccess(status))
            throw new HttpRequestException($"{errorText}: {HttpStatus.Describe(status)} : {text.Truncate(MaxMessageLength)}");
        return BoundedJsonReader.Read<T>(new StringReader(text), jsonSettings, MaxResponseValues)
            ?? throw new InvalidDataException($"{errorText}: the answer is empty.");
    }
}
