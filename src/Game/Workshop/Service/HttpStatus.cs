using System.Net;

namespace Rollendra.Game.Workshop;

/// <summary>Describes a server's status codes in messages.</summary>
internal static class HttpStatus
{
    public static bool IsSuccess(int status) => status is >= 200 and <= 299;

    /// <summary>For example "[NotFound: 404]".</summary>
    public static string Describe(int status) => $"[{Name(status)}: {status}]";

    /// <summary>The names of RFC 2616. The base library has two for some numbers, and also knows later ones.</summary>
    private static string Name(int status) => status switch
    {
        300 => "MultipleChoices",
        301 => "MovedPermanently",
        302 => "Found",
        303 => "SeeOther",
        307 => "TemporaryRedirect",
        100 or 101 or 304 or 305 or (>= 400 and <= 417) or (>= 500 and <= 505) => ((HttpStatusCode)status).ToString(),
        _ => status.ToString(),
    };
}
